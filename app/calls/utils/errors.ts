/** The reasons for which the app leaves a call by itself. `showErrorAlertOnClose` has a text for each. */

export const userRemovedFromChannelErr = new Error('user was removed from channel');
export const userLeftChannelErr = new Error('user has left channel');
export const hostRemovedErr = new Error('user was removed by host');
export const callLostErr = new Error('the connection to the call was lost');

/** The plugin has refused to let the user join. The message can be shown to the user. */
export class JoinRefusal extends Error {}
