/*
 * Draws the three kinds of rows in the list of mentions. People are left to UserItemView, while
 * groups and special mentions share the icon and the line of text that Many draws inside a
 * SuggestionRow. Whatever the row shows, onPress receives the bare name, and the caller decides
 * how to write it.
 */
import { useIntl } from 'react-intl';
import { Text } from 'react-native';
import { ROW_PADDING, SuggestionRow } from '@/components/autocomplete/SuggestionRow';
import { UserItemView, type UserItemViewProps } from '@/components/user/UserItemView';
import type { GroupModel } from '@/database/models/group';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { setApart } from '@/utils/text/direction';
import { changeOpacity, quietText } from '@/utils/theme/color';
import type { SpecialMention } from './sections';

interface Pickable {
  /** Receives the name without the "@". */
  onPress: (name: string) => void;
}

/**
 * A group of 99 still shows its exact count, and one of 100 shows "99+".
 */
const HIGHEST_COUNT = 99;

/**
 * `onPress` is taken out because UserItemView reports a whole user, of which only the username is
 * passed on. The other props are spread last, so a caller can replace the padding or the test ID
 * set here.
 */
export function AtMentionItem({ onPress, ...props }: Pickable & UserItemViewProps) {
  return (
    <UserItemView
      containerStyle={getStyleSheet(useTheme()).user}
      onUserPress={({ username }) => onPress(username)}
      padding={ROW_PADDING}
      showBadges
      testID="autocomplete.at_mention_item"
      {...props}
    />
  );
}

export function GroupMentionItem({ group, onPress }: Pickable & { group: GroupModel }) {
  const styles = getStyleSheet(useTheme());
  const { name, displayName, memberCount } = group;
  return (
    <SuggestionRow onPress={() => onPress(name)} testID={`autocomplete.group_mention_item.${name}`}>
      <Many name={`${displayName} `} detail={`@${name}`} />
      <Text style={styles.count}>{memberCount > HIGHEST_COUNT ? `${HIGHEST_COUNT}+` : memberCount}</Text>
    </SuggestionRow>
  );
}

export function SpecialMentionItem({ mention, onPress }: Pickable & { mention: SpecialMention }) {
  const { formatMessage } = useIntl();
  // What remains without the handle is the message's id and default text, just what formatMessage
  // takes.
  const { completeHandle, ...about } = mention;
  return (
    <SuggestionRow onPress={() => onPress(completeHandle)} testID={`autocomplete.special_mention_item.${about.id}`}>
      <Many name={`@${completeHandle}`} detail={` - ${formatMessage(about)}`} />
    </SuggestionRow>
  );
}

/** The row of a mention that notifies several people. */
function Many({ name, detail }: { name: string; detail: string }) {
  // The detail is nested in the outer Text, so that both share one line and are cut off together
  // when it is too long. Only the name goes through setApart.
  const styles = getStyleSheet(useTheme());
  return (
    <>
      <GlimmarkIcon name="account-multiple-outline" size={24} style={styles.icon} />
      <Text numberOfLines={1} style={styles.name}>
        {setApart(name)}
        <Text style={styles.detail}>{detail}</Text>
      </Text>
    </>
  );
}

/**
 * With `flex: 1` the name takes the width that the icon leaves, which moves a group's count to the
 * end of the row.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  user: { paddingBottom: 4 },
  icon: { color: changeOpacity(centerChannelColor, 0.64) },
  name: { ...typography('Body', 200), color: centerChannelColor, flex: 1 },
  detail: { ...typography('Body', 75), color: quietText(centerChannelColor) },
  count: {
    ...typography('Body', 75, 'SemiBold'),
    backgroundColor: changeOpacity(centerChannelColor, 0.08),
    borderRadius: 4,
    color: centerChannelColor,
    paddingHorizontal: 6,
    paddingVertical: 2,
  },
}));
