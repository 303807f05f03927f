interface BuildConfiguration {
  /** Where a sign-in page returns to the app. */
  AuthUrlScheme: string;
  AuthUrlSchemeDev: string;
  /** What the add-server screen fills in when nothing else names a server. */
  DefaultServerUrl: string;
  DefaultServerName: string;
  /** Connect as soon as address and name are there. */
  AutoSelectServerUrl: boolean;
  ShowOnboarding: boolean;
  ShowReview: boolean;
  /** Sent with every request to every server. */
  CustomRequestHeaders: Readonly<Record<string, string>>;
  CollectNetworkMetrics: boolean;
  SentryEnabled: boolean;
  SentryDsnAndroid: string;
  SentryDsnIos: string;
  SentryOptions: {
    deactivateStacktraceMerging: boolean;
    autoBreadcrumbs: { xhr: boolean; console: boolean };
    /** Levels that are reported outside beta builds. */
    severityLevelFilter?: readonly string[];
  };
  /** Links of the about screen. */
  WebsiteURL: string;
  ServerNoticeURL: string;
  MobileNoticeURL: string;
}

const WebsiteURL = 'https://corbinet.example';

/** What a build fixes: to build the app with other defaults, change this record and nothing else. */
export const BuildConfig: Readonly<BuildConfiguration> = {
  AuthUrlScheme: 'vlauth://',
  AuthUrlSchemeDev: 'vlauthbeta://',
  // With an address here, the first start would connect to it at once.
  DefaultServerUrl: '',
  DefaultServerName: 'Corbinet',
  AutoSelectServerUrl: true,
  ShowOnboarding: false,
  ShowReview: false,
  CustomRequestHeaders: {},
  CollectNetworkMetrics: false,
  SentryEnabled: false,
  SentryDsnAndroid: '',
  SentryDsnIos: '',
  SentryOptions: {
    deactivateStacktraceMerging: true,
    autoBreadcrumbs: { xhr: false, console: true },
  },
  WebsiteURL,
  ServerNoticeURL: `${WebsiteURL}/server`,
  MobileNoticeURL: `${WebsiteURL}/mobile`,
};

/** The app's own pages, which the about screen opens. */
export const AboutLinks = {
  TERMS_OF_SERVICE: `${WebsiteURL}/terms-of-service`,
  PRIVACY_POLICY: `${WebsiteURL}/privacy-policy`,
} as const;
