/** Opens links to single messages, and asks before a link leads into a private channel. */
import type { IntlShape } from 'react-intl';
import { Alert, Keyboard } from 'react-native';
import { DeepLink, Screens } from '@/constants';
import { DatabaseManagerSingleton } from '@/database/manager/database_manager';
import { getCurrentTeam } from '@/database/queries/team';
import { t } from '@/i18n/messages';
import { changeOpacity } from '@/utils/theme/color';
import { dismissAllModals, showModalOverCurrentContext } from './navigation';
import { NavigationStoreSingleton } from './navigation_store';

/** Shows a post and those around it. Without `teamName` it takes the current team. */
export async function showPermalink(serverUrl: string, teamName: string, postId: string): Promise<{ error?: unknown }> {
  try {
    const { database } = DatabaseManagerSingleton.getServerDatabaseAndOperator(serverUrl);
    const isNamed = teamName && teamName !== DeepLink.Redirect;
    const name = isNamed ? teamName : ((await getCurrentTeam(database))?.name ?? teamName);
    await displayPermalink(name, postId);
    return {};
  } catch (error) {
    return { error };
  }
}

/** Replaces a permalink that is open already. */
export async function displayPermalink(teamName: string, postId: string): Promise<void> {
  Keyboard.dismiss();
  if (NavigationStoreSingleton.getModalsInStack().includes(Screens.PERMALINK)) await dismissAllModals();
  const options = { backgroundColor: changeOpacity('#000000', 0.2), hidesContent: true };
  await showModalOverCurrentContext(Screens.PERMALINK, { passProps: { teamName, postId }, options });
}

/** Asks someone who may join a private channel, but wasn't added to it, whether to do so. */
export const privateChannelJoinPrompt = (displayName: string, intl: IntlShape): Promise<{ join: boolean }> =>
  new Promise((resolve) => {
    const title = { id: t('permalink.show_dialog_warn.title'), defaultMessage: 'Join private channel' };
    const question = {
      id: t('permalink.show_dialog_warn.description'),
      defaultMessage:
        'You are about to join {channel} without explicitly being added by the channel admin. Are you sure you wish to join this private channel?',
    };
    const cancel = { id: t('permalink.show_dialog_warn.cancel'), defaultMessage: 'Cancel' };
    const join = { id: t('permalink.show_dialog_warn.join'), defaultMessage: 'Join' };
    Alert.alert(intl.formatMessage(title), intl.formatMessage(question, { channel: displayName }), [
      { text: intl.formatMessage(cancel), style: 'cancel', onPress: () => resolve({ join: false }) },
      { text: intl.formatMessage(join), onPress: () => resolve({ join: true }) },
    ]);
  });
