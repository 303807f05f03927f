import { keepsFocus } from '@platform/react_native/keeps_focus';
import { useKeyChoice } from '@platform/react_native/use_key_choice';
import { useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { type StyleProp, View, type ViewInstance, type ViewStyle } from 'react-native';
import { UnseenText } from '@/components/UnseenText';
import { useOnDemand } from '@/hooks/use_on_demand';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { OnDemand } from '@/utils/async/on_demand';
import { changeOpacity } from '@/utils/theme/color';
import { AtMention } from './at_mention/AtMention';
import { ChannelMention } from './channel_mention/ChannelMention';
import { AppSlashSuggestion } from './command/AppSlashSuggestion';
import { SlashSuggestion } from './command/SlashSuggestion';
import type { ListProps } from './list_props';
import { ROW_HEIGHT } from './SuggestionRow';
import { getMatchTermForAtMention, getMatchTermForChannelMention, getMatchTermForEmoji } from './terms';
import { useMaxListHeight } from './use_max_list_height';

export interface AutocompleteProps extends Omit<ListProps, 'onCountChange'> {
  /** The distance between the lower edges of the list and its parent, or with `growDown` between the upper ones. */
  position: number;
  /** The greatest height that the list may have. */
  availableSpace: number;
  growDown?: boolean;
  /** Without it, neither commands nor groups nor special mentions are suggested. */
  channelId?: string;
  rootId?: string;
  /** The team to search if there is no `channelId`. By default that is the current team. */
  teamId?: string;
  /** Whether the field is a search, which completes "from:", "in:" and "channel:" instead of "@", "~" and ":". */
  isSearch?: boolean;
  hasFilesAttached?: boolean;
  /** Whether the text is a new message. It may then be a reaction such as "+:smile:". */
  inPost?: boolean;
  containerStyle?: StyleProp<ViewStyle>;
}

const SUGGESTIONS = {
  id: t('autocomplete.suggestions'),
  defaultMessage: '{count, plural, one {# suggestion} other {# suggestions}}',
};

/** Loaded on first use, since it contains the table of all emoji. */
const emojiList = new OnDemand('The emoji suggestions', () => import('./emoji/EmojiSuggestion'));

/**
 * Suggestions for the word that is being typed, drawn over the parent. Each list is mounted only while the text asks
 * for it, so that ordinary typing doesn't read the database.
 */
export function Autocomplete({ position, availableSpace, growDown, containerStyle, ...props }: AutocompleteProps) {
  const { value, cursorPosition, updateValue, channelId, rootId, teamId, isSearch = false } = props;
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  const maxHeight = Math.min(Math.max(0, availableSpace), useMaxListHeight()); // browsers ignore a negative height
  const [appCommands, setAppCommands] = useState(0);
  const [users, setUsers] = useState(0);
  const [channels, setChannels] = useState(0);
  const [emojis, setEmojis] = useState(0);
  const [commands, setCommands] = useState(0);
  const others = appCommands + users + channels + emojis;
  const count = others + commands;

  const list = useRef<ViewInstance>(null);
  const typed = value.slice(0, cursorPosition);
  const { isClosed, close } = useClosing(typed);
  useKeyChoice(list, { text: value, isShowing: count > 0, onClose: close });

  const head = appCommands || isClosed ? '' : typed;
  const userTerm = getMatchTermForAtMention(head, { isSearch });
  const channelTerm = getMatchTermForChannelMention(head, { isSearch });
  const emojiTerm = isSearch ? undefined : getMatchTermForEmoji(head);
  const EmojiSuggestion = useOnDemand(emojiTerm === undefined ? undefined : emojiList)?.EmojiSuggestion;

  const field = { value, cursorPosition, updateValue };
  const mention = { ...field, channelId, teamId, isSearch, isLow: maxHeight < 3 * ROW_HEIGHT };
  const command = channelId && !isClosed && value.startsWith('/') ? { ...field, channelId, rootId } : undefined;
  return (
    <View
      ref={list}
      {...keepsFocus}
      style={[
        styles.frame,
        count > 0 && styles.showing,
        growDown ? { maxHeight, top: position } : { maxHeight, bottom: position },
        containerStyle,
      ]}
      testID="autocomplete"
    >
      {command && <AppSlashSuggestion {...command} onCountChange={setAppCommands} />}
      {userTerm !== undefined && <AtMention {...mention} term={userTerm} onCountChange={setUsers} />}
      {channelTerm !== undefined && <ChannelMention {...mention} term={channelTerm} onCountChange={setChannels} />}
      {emojiTerm !== undefined && EmojiSuggestion && (
        <EmojiSuggestion
          {...{ ...field, channelId, rootId }}
          canReact={Boolean(props.inPost) && !props.hasFilesAttached}
          onCountChange={setEmojis}
          term={emojiTerm}
        />
      )}
      {command && !others && <SlashSuggestion {...command} onCountChange={setCommands} />}
      <UnseenText role="status">{count > 0 && formatMessage(SUGGESTIONS, { count })}</UnseenText>
    </View>
  );
}

/** Escape closes the suggestions until the next word is begun, or the text before the caret is cut. */
function useClosing(typed: string) {
  const [closedAt, setClosedAt] = useState<string>();
  const isClosed = closedAt !== undefined && typed.startsWith(closedAt) && !/\s/.test(typed.slice(closedAt.length));
  if (closedAt !== undefined && !isClosed) setClosedAt(undefined);
  return { isClosed, close: () => setClosedAt(typed) };
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  frame: { left: 8, overflow: 'hidden', position: 'absolute', right: 8 },
  showing: {
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.2),
    borderRadius: 8,
    borderWidth: 1,
    boxShadow: '0 4px 8px rgba(0, 0, 0, 0.16)',
  },
}));
