/*
 * Introduces the open channel that a whole team shares, with its title, a welcome and the action
 * boxes. The roles decide only whether the box for the header is offered.
 */
import { Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Permissions } from '@/constants';
import type { ChannelModel } from '@/database/models/channel';
import type { RoleModel } from '@/database/models/role';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { hasPermission } from '@/utils/user/role';
import { ChannelIllustration } from './ChannelIllustration';
import { IntroOptions } from './IntroOptions';
import { getIntroStyles } from './intro_styles';

/**
 * The placeholder is {name}, so the caller has to pass the display name under that key.
 */
const WELCOME = {
  id: t('intro.townsquare'),
  defaultMessage: 'Welcome to {name}. Everyone automatically becomes a member of this channel when they join the team.',
};

/**
 * `canAddMembers` isn't passed on, so no box for adding people appears: whoever joins the team is
 * a member already.
 */
export function TownSquare({ channel: { id, displayName }, roles }: { channel: ChannelModel; roles: RoleModel[] }) {
  const styles = getIntroStyles(useTheme());
  return (
    <>
      <ChannelIllustration />
      <View style={styles.titleRow}>
        <Text style={styles.title}>{displayName}</Text>
      </View>
      <FormattedText {...WELCOME} style={styles.message} values={{ name: displayName }} />
      <IntroOptions channelId={id} header={hasPermission(roles, Permissions.MANAGE_PUBLIC_CHANNEL_PROPERTIES)} />
    </>
  );
}
