/*
 * Picks a single tag for a user by fixed precedence: bot, guest, then system, team and channel
 * admin. The first that applies hides the others, and without any role nothing is drawn.
 */
import { StyleSheet } from 'react-native';
import { Tag } from '@/components/Tag';
import { t } from '@/i18n/messages';
import { BotTag } from './BotTag';
import { GuestTag } from './GuestTag';

export interface AdminRoles {
  isSystemAdmin?: boolean;
  isTeamAdmin?: boolean;
  isChannelAdmin?: boolean;
}

interface Props extends AdminRoles {
  /**
   * `UserProfileTitle` also sets it if a picture or name override is given.
   */
  isBot: boolean;
  showGuestTag: boolean;
}

/** Draws the user's most important role, if there is any. */
export function UserProfileTag({ isBot, showGuestTag, ...roles }: Props) {
  if (isBot) return <BotTag style={styles.tag} />;
  if (showGuestTag) return <GuestTag style={styles.tag} />;
  const role = highestOf(roles);
  return role ? <Tag {...role} style={styles.tag} /> : null;
}

/**
 * The order of the checks is the ranking: somebody who is both system and team admin gets "System
 * Admin".
 */
function highestOf({ isSystemAdmin, isTeamAdmin, isChannelAdmin }: AdminRoles) {
  if (isSystemAdmin) return { id: t('user_profile.system_admin'), defaultMessage: 'System Admin' };
  if (isTeamAdmin) return { id: t('user_profile.team_admin'), defaultMessage: 'Team Admin' };
  return isChannelAdmin ? { id: t('user_profile.channel_admin'), defaultMessage: 'Channel Admin' } : undefined;
}

const styles = StyleSheet.create({ tag: { alignSelf: 'flex-start', marginBottom: 4 } });
