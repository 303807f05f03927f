/*
 * Heads the info screen of a direct message with the other user's picture, the channel's display
 * name, tags for guests and bots, and below them the position and the bot's description where
 * there are any. The name comes from the parent, while the user and the guest tag setting are
 * observed here by channel id.
 */
import { StyleSheet, Text, View } from 'react-native';
import { BotTag } from '@/components/user/BotTag';
import { GuestTag } from '@/components/user/GuestTag';
import { ProfilePicture } from '@/components/user/ProfilePicture';
import type { UserModel } from '@/database/models/user';
import { observeConfigBooleanValue } from '@/database/queries/config';
import { withObservables } from '@/hooks/with_observables';
import { observeTeammate } from '@/screens/channel_info/observe_teammate';
import { useTheme } from '@/theme/theme_context';
import { ensureString } from '@/utils/values';
import { getTitleStyles } from './title_styles';

/**
 * The user is optional because observeTeammate can emit undefined. The name is still shown then,
 * as it doesn't depend on the user record.
 */
interface Props {
  displayName: string;
  user?: UserModel;
  hideGuestTags: boolean;
}

function DirectMessageView({ displayName, user, hideGuestTags }: Props) {
  const { name, description } = getTitleStyles(useTheme());
  // False or undefined for anyone but a bot. This and the position are wrapped in Boolean below,
  // since an empty string before && would itself become a child of the View, where bare text
  // doesn't belong.
  const botDescription = user?.isBot && ensureString(user.props?.bot_description);
  return (
    <View style={styles.row}>
      <ProfilePicture author={user} iconSize={64} size={64} statusSize={24} />
      <View style={styles.texts}>
        <View style={styles.nameLine}>
          <Text role="heading" aria-level={2} numberOfLines={1} style={name}>
            {displayName}
          </Text>
          {user?.isGuest && !hideGuestTags && <GuestTag />}
          {user?.isBot && <BotTag />}
        </View>
        {Boolean(user?.position) && <Text style={description}>{user?.position}</Text>}
        {Boolean(botDescription) && <Text style={description}>{botDescription}</Text>}
      </View>
    </View>
  );
}

export const DirectMessage = withObservables(['channelId'], ({ database, channelId }) => ({
  user: observeTeammate(database, channelId),
  hideGuestTags: observeConfigBooleanValue(database, 'HideGuestTags'),
}))(DirectMessageView);

/**
 * The texts take the width left beside the picture, which gives the one-line name an edge to be
 * cut off at.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 16 },
  texts: { flex: 1, justifyContent: 'center' },
  nameLine: { alignItems: 'center', flexDirection: 'row', gap: 12 },
});
