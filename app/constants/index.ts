export { ActionType } from './action_type';
/** @public */
export { Apps } from './apps';
export { Calls } from './calls';
export { Categories } from './categories';
export { Channel } from './channel';
export { Config } from './config';
/** @public */
export { Database } from './database';
export { DateTime } from './date_time';
export { DeepLink } from './deep_link';
/** @public */
export { Device } from './device';
export { Emoji } from './emoji';
export { Events } from './events';
/** @public */
export { Files } from './files';
export { General } from './general';
/** @public */
export { Integrations } from './integrations';
export { Launch } from './launch';
/** @public */
export { List } from './list';
/** @public */
export { Members } from './members';
export { Navigation } from './navigation';
export { NotificationLevel } from './notification_level';
export { Permissions } from './permissions';
export { Post } from './post';
/** @public */
export { PostDraft } from './post_draft';
export { Preferences } from './preferences';
/** @public */
export { Profile } from './profile';
export { PushNotification } from './push_notification';
export { PushProxy } from './push_proxy';
export { Screens } from './screens';
export { ServerErrors } from './server_errors';
/** @public */
export { SnackBar } from './snack_bar';
export { Sso } from './sso';
export { SupportedServer } from './supported_server';
/** @public */
export { Team } from './team';
export { Tutorial } from './tutorial';
export { View } from './view';
/** @public */
export { WebsocketEvents } from './websocket_events';
