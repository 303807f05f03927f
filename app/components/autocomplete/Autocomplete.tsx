import { keepsFocus } from '@platform/react_native/keeps_focus';
import { useState } from 'react';
import { type StyleProp, View, type ViewStyle } from 'react-native';
import { useOnDemand } from '@/hooks/use_on_demand';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { OnDemand } from '@/utils/async/on_demand';
import { changeOpacity } from '@/utils/theme/color';
import { AtMention } from './at_mention/AtMention';
import { ChannelMention } from './channel_mention/ChannelMention';
import { AppSlashSuggestion } from './command/AppSlashSuggestion';
import { SlashSuggestion } from './command/SlashSuggestion';
import type { ListProps } from './list_props';
import { getMatchTermForAtMention, getMatchTermForChannelMention, getMatchTermForEmoji } from './terms';
import { useMaxListHeight } from './use_max_list_height';

export interface AutocompleteProps extends Omit<ListProps, 'onShowingChange'> {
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

/** Loaded on first use, since it contains the table of all emoji. */
const emojiList = new OnDemand('The emoji suggestions', () => import('./emoji/EmojiSuggestion'));

/**
 * Suggestions for the word that is being typed, drawn over the parent. Each list is mounted only while the text asks
 * for it, so that ordinary typing doesn't read the database.
 */
export function Autocomplete({ position, availableSpace, growDown, containerStyle, ...props }: AutocompleteProps) {
  const { value, cursorPosition, updateValue, channelId, rootId, teamId, isSearch = false } = props;
  const styles = getStyleSheet(useTheme());
  const maxHeight = Math.min(Math.max(0, availableSpace), useMaxListHeight()); // browsers ignore a negative height
  const [showsAppCommands, setShowsAppCommands] = useState(false);
  const [showsUsers, setShowsUsers] = useState(false);
  const [showsChannels, setShowsChannels] = useState(false);
  const [showsEmojis, setShowsEmojis] = useState(false);
  const [showsCommands, setShowsCommands] = useState(false);
  const showsOthers = showsAppCommands || showsUsers || showsChannels || showsEmojis;

  const head = showsAppCommands ? '' : value.slice(0, cursorPosition);
  const userTerm = getMatchTermForAtMention(head, { isSearch });
  const channelTerm = getMatchTermForChannelMention(head, { isSearch });
  const emojiTerm = isSearch ? undefined : getMatchTermForEmoji(head);
  const EmojiSuggestion = useOnDemand(emojiTerm === undefined ? undefined : emojiList)?.EmojiSuggestion;

  const field = { value, cursorPosition, updateValue };
  const mention = { ...field, channelId, teamId, isSearch };
  const command = channelId && value.startsWith('/') ? { ...field, channelId, rootId } : undefined;
  return (
    <View
      {...keepsFocus}
      style={[
        styles.frame,
        (showsOthers || showsCommands) && styles.showing,
        growDown ? { maxHeight, top: position } : { maxHeight, bottom: position },
        containerStyle,
      ]}
      testID="autocomplete"
    >
      {command && <AppSlashSuggestion {...command} onShowingChange={setShowsAppCommands} />}
      {userTerm !== undefined && <AtMention {...mention} term={userTerm} onShowingChange={setShowsUsers} />}
      {channelTerm !== undefined && (
        <ChannelMention {...mention} term={channelTerm} onShowingChange={setShowsChannels} />
      )}
      {emojiTerm !== undefined && EmojiSuggestion && (
        <EmojiSuggestion
          {...{ ...field, channelId, rootId }}
          canReact={Boolean(props.inPost) && !props.hasFilesAttached}
          onShowingChange={setShowsEmojis}
          term={emojiTerm}
        />
      )}
      {command && !showsOthers && <SlashSuggestion {...command} onShowingChange={setShowsCommands} />}
    </View>
  );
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
