import { useEffect } from 'react';
import { useIntl } from 'react-intl';
import { type StyleProp, Text, type TextStyle } from 'react-native';
import { fetchUserOrGroupsByMentionsInBatch } from '@/actions/remote/user_mention';
import { openUserProfile } from '@/components/user/open_user_profile';
import type { MentionKey } from '@/database/models/user';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { findMentioned, mentionCandidates } from '@/utils/markdown/names';
import { type NamedUser, useMarkdownScope } from './markdown_scope';
import { SignedName } from './SignedName';
import { useCopySheet } from './use_copy_sheet';

interface Props {
  /** The name without the "@". It may end with punctuation that doesn't belong to it. */
  mentionName: string;
  mentionStyle?: StyleProp<TextStyle>;
  /** The style of the surrounding text. Without it, a highlighted mention has no background. */
  textStyle?: StyleProp<TextStyle>;
  channelId?: string;
  location?: string;
  /** Whom to highlight. By default that is only the current user. */
  mentionKeys?: readonly MentionKey[];
  disableAtChannelMentionHighlight?: boolean;
  /** If true, a press calls `onPostPress` instead of opening the profile. Without that, it presses the post around it. */
  isSearchResult?: boolean;
  onPostPress?: () => void;
}

/** Finds "all", "channel" or "here" where that is the whole name. Punctuation may follow it. */
export const CHANNEL_WIDE_WORD = /^(?:all|channel|here)(?=[._-]*$)/i;

/**
 * Draws the mention of a user, a group or the whole channel, or a name that nobody has. `MarkdownScopeContext` must
 * contain the users and groups of this name.
 */
export function AtMention(props: Props) {
  const { mentionName, textStyle, disableAtChannelMentionHighlight } = props;
  const { user, group } = useMentioned(mentionName);
  if (user) return <UserMention {...props} user={user} />;
  const word = !disableAtChannelMentionHighlight && CHANNEL_WIDE_WORD.exec(mentionName)?.[0];
  return (
    <Text style={textStyle}>
      {group ? (
        <Name
          {...props}
          isHighlighted={group.hasCurrentUser}
          name={group.name}
          trailing={mentionName.slice(group.name.length)}
        />
      ) : word ? (
        <Name {...props} isHighlighted name={word} trailing={mentionName.slice(word.length)} />
      ) : (
        <Text dir="auto">@{mentionName}</Text>
      )}
    </Text>
  );
}

/** Returns the user with this name, or else the group. If there is neither, asks the server. */
export function useMentioned(mentionName: string) {
  const serverUrl = useServerUrl();
  const { users, groups } = useMarkdownScope();
  const user = findMentioned(users, mentionName);
  const group = user ? undefined : findMentioned(groups, mentionName);
  const isUnknown = !user && !group;
  useEffect(() => {
    if (!isUnknown) return;
    for (const name of mentionCandidates(mentionName)) fetchUserOrGroupsByMentionsInBatch(serverUrl, name);
  }, [isUnknown, serverUrl, mentionName]);
  return { user, group };
}

function UserMention({ user, ...props }: Props & { user: NamedUser }) {
  const { channelId, location = '', mentionKeys, mentionName } = props;
  const intl = useIntl();
  const theme = useTheme();
  const { currentUserId } = useMarkdownScope();
  const openCopySheet = useCopySheet();
  const openProfile = usePreventDoubleTap(() => openUserProfile(intl, theme, { channelId, location, userId: user.id }));
  const press = props.isSearchResult ? props.onPostPress : openProfile;
  return (
    <Text
      role={press && 'link'}
      onLongPress={() =>
        openCopySheet({ closeButtonId: 'close-at-mention', what: 'mention', text: `@${user.username}` })
      }
      onPress={press}
      style={props.textStyle}
    >
      <Name
        {...props}
        isHighlighted={
          mentionKeys?.some(({ key }) => key.replace(/^@/, '').toLowerCase() === user.username) ??
          user.id === currentUserId
        }
        name={user.displayName}
        trailing={mentionName.slice(user.username.length)}
      />
    </Text>
  );
}

interface NameProps extends Pick<Props, 'mentionStyle' | 'textStyle'> {
  name: string;
  trailing?: string;
  isHighlighted: boolean;
}

function Name({ name, trailing, isHighlighted, mentionStyle, textStyle }: NameProps) {
  const styles = getStyleSheet(useTheme());
  return (
    <>
      <Text
        dir="auto"
        style={[mentionStyle, isHighlighted && [styles.highlight, Boolean(textStyle) && styles.background]]}
      >
        <SignedName sign="@" name={name} />
      </Text>
      {trailing}
    </>
  );
}

const getStyleSheet = makeStyleSheetFromTheme((theme) => ({
  highlight: { color: theme.mentionHighlightLink },
  background: { backgroundColor: theme.mentionHighlightBg },
}));
