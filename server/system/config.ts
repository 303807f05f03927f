/*
 * Fills, serves and changes the configuration that clients read. There is a single object,
 * store.config: addConfig writes the starting values into it, the client route answers with it,
 * and changeConfig edits it and then sends it out. Its values are texts, also for switches and
 * numbers, so code that reads a switch compares it with 'true'.
 */
import type { Chat } from '@server/chat';
import { isRecord } from '@server/http/fields';
import { openRoutes } from '@server/http/router';
import type { Store } from '@server/store';
import { Config } from '@/constants/config';
import { WebsocketEvents } from '@/constants/websocket_events';
import type { ApiClientConfig } from '@/types/config';

export const openConfigRoutes = openRoutes({
  'GET /config/client': ({ store }) => store.config,
  'GET /license/client': () => ({ IsLicensed: 'false' }),
});

/**
 * Switches that start as 'true'. Some steer this server too: without EnableEmailInvitations, every
 * invitation by email is refused.
 */
const ON = [
  'AllowBannerDismissal',
  'AllowPersistentNotifications',
  'EnableConfirmNotificationsToChannel',
  'EnableCustomEmoji',
  'EnableCustomUserStatuses',
  'EnableEmailInvitations',
  'EnableFileAttachments',
  'EnableInlineLatex',
  'EnableLatex',
  'EnableLinkPreviews',
  'EnableMobileFileDownload',
  'EnableMobileFileUpload',
  'EnableOpenServer',
  'EnablePostIconOverride',
  'EnablePostUsernameOverride',
  'EnablePublicLink',
  'EnableReliableWebSockets',
  'EnableSignInWithEmail',
  'EnableSignInWithUsername',
  'EnableSignUpWithOpenId',
  'EnableThemeSelection',
  'EnableUserCreation',
  'EnableUserTypingMessages',
  'ExperimentalEnableAutomaticReplies',
  'ExperimentalSharedChannels',
  'ExperimentalViewArchivedChannels',
  'FeatureFlagAppsEnabled',
  'FeatureFlagChannelBookmarks',
  'FeatureFlagCollapsedThreads',
  'FeatureFlagCustomProfileAttributes',
  'PostAcknowledgements',
  'PostPriority',
  'SamlFirstNameAttributeSet',
  'SamlLastNameAttributeSet',
  'SendPushNotifications',
  'ShowEmailAddress',
  'ShowFullName',
];

/**
 * Switches that start as 'false'. A name belongs in one of the two lists only; in both, this one
 * would win because it is written later.
 */
const OFF = [
  'AllowPersistentNotificationsForGuests',
  'DataRetentionEnableMessageDeletion',
  'DelayChannelAutocomplete',
  'EnableBanner',
  'EnableClientMetrics',
  'EnableCustomTermsOfService',
  'EnableDeveloper',
  'EnableEmailBatching',
  'EnableLdap',
  'EnableSaml',
  'EnableSignUpWithGitLab',
  'EnableSignUpWithGoogle',
  'EnableSignUpWithOffice365',
  'ExperimentalGroupUnreadChannels',
  'ExperimentalTownSquareIsReadOnly',
  'FeatureFlagExperimentalCrossTeamSearch',
  'HideGuestTags',
  'LockTeammateNameDisplay',
  'MobileEnableBiometrics',
  'MobilePreventScreenCapture',
  'SendEmailNotifications',
];

/**
 * Fills the store's object in place, as its field is readonly. Fixed values come last and would
 * override a switch of the same name. DiagnosticId takes an id from the store's random source, so
 * with a seeded source, moving this call changes the ids made after it. MaxFileSize comes to
 * 52428800 bytes.
 */
export function addConfig(store: Store) {
  for (const name of ON) store.config[name] = 'true';
  for (const name of OFF) store.config[name] = 'false';
  Object.assign(store.config, {
    AllowEditPost: 'always',
    BuildDate: 'Mon Feb 17 09:30:00 UTC 2025',
    BuildHash: '4f1c9a7e2b6d8035c1e9f7a3b5d2c8e6a0f4b917',
    BuildNumber: '10.5.0',
    CollapsedThreads: Config.DEFAULT_ON,
    DiagnosticId: store.newId(),
    HelpLink: 'https://harbour.example/help',
    MaxFileSize: String(50 * 2 ** 20),
    MaxMarkdownNodes: '0',
    MaxNotificationsPerChannel: '1000',
    MaxPostSize: '16383',
    OpenIdButtonText: 'Harbour ID',
    PersistentNotificationIntervalMinutes: '5',
    PersistentNotificationMaxRecipients: '5',
    PostEditTimeLimit: '-1',
    RestrictDirectMessage: 'any',
    SchemaVersion: '128',
    SiteName: 'Harbour',
    SQLDriverName: 'memory',
    SupportEmail: 'support@harbour.example',
    TeammateNameDisplay: 'username',
    TimeBetweenUserTypingUpdatesMilliseconds: '5000',
    Version: '10.5.0',
  } satisfies ApiClientConfig);
}

/** Changes the configuration and sends all of it to every client. A value of null removes its key. */
export function changeConfig({ store, hub }: Chat, changes: unknown) {
  // Anything that isn't a record counts as no changes, yet the configuration is still sent out.
  for (const [name, value] of Object.entries(isRecord(changes) ? changes : {})) {
    if (value === null) delete store.config[name];
    else store.config[name] = String(value);
  }
  // Sent once, after the loop, so clients never see half of a set of changes.
  hub.send(WebsocketEvents.CONFIG_CHANGED, { config: store.config });
}
