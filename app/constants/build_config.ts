interface BuildConfiguration {
  /** The scheme of the links with which a sign-in page returns to the app. */
  AuthUrlScheme: string;
  AuthUrlSchemeDev: string;
  /** The server that the add-server screen fills in when neither a link nor the device's management names one. */
  DefaultServerUrl: string;
  DefaultServerName: string;
  /** Whether the add-server screen connects by itself when it opens with an address and a name. */
  AutoSelectServerUrl: boolean;
  ShowOnboarding: boolean;
  ShowReview: boolean;
  /** Sent with every request to every server. */
  CustomRequestHeaders: Readonly<Record<string, string>>;
  CollectNetworkMetrics: boolean;
  /** Crash reports go through the host too, which refuses their service unless it stands in its `SERVERS`. */
  SentryEnabled: boolean;
  SentryDsnAndroid: string;
  SentryDsnIos: string;
  SentryOptions: {
    deactivateStacktraceMerging: boolean;
    autoBreadcrumbs: { xhr: boolean; console: boolean };
    /** The severity levels of errors that are reported. */
    severityLevelFilter?: readonly string[];
  };
  /** The addresses that the about screen links to. */
  WebsiteURL: string;
  ServerNoticeURL: string;
  MobileNoticeURL: string;
}

const WebsiteURL = 'https://corbinet.example';

/** The settings that are fixed when the app is built. To build it with others, change this record and nothing else. */
export const BuildConfig: Readonly<BuildConfiguration> = {
  AuthUrlScheme: 'vlauth://',
  AuthUrlSchemeDev: 'vlauthbeta://',
  // The app would connect to an address given here as soon as it is first started.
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
  MobileNoticeURL: '/notices.txt', // the host's
};

/** The app's own pages, which the about screen opens. */
export const AboutLinks = {
  TERMS_OF_SERVICE: `${WebsiteURL}/terms-of-service`,
  PRIVACY_POLICY: `${WebsiteURL}/privacy-policy`,
} as const;
