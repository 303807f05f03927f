/*
 * Lists the emoji that match the text after a colon and puts the chosen one into the field. The
 * rows come from a search in a local index, which is built from the skin tone and the custom
 * emojis. A delayed request to the server runs beside it and adds to the list only by changing the
 * `customEmojis` prop. A press either completes the typed word or, for a text such as "+:smi",
 * sends a reaction and empties the field.
 */
import { useDeferredValue, useMemo } from 'react';
import { useIntl } from 'react-intl';
import { Text, View } from 'react-native';
import { searchCustomEmojis } from '@/actions/remote/emoji';
import { handleReactionToLatestPost } from '@/actions/remote/reaction';
import { changeHead, type ListProps } from '@/components/autocomplete/list_props';
import { SuggestionList } from '@/components/autocomplete/SuggestionList';
import { ROW_HEIGHT, SuggestionRow } from '@/components/autocomplete/SuggestionRow';
import { completeEmoji } from '@/components/autocomplete/terms';
import { Emoji } from '@/components/emoji/Emoji';
import type { SkinCode } from '@/constants/emoji';
import { useTextScale } from '@/hooks/device';
import { useServerUrl } from '@/hooks/server_context';
import { useDelayedSearch } from '@/hooks/use_delayed_search';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized, typography } from '@/theme/typography';
import { getEmojiByName } from '@/utils/emoji/emoji';
import { getEmojiIndex, searchEmojis } from '@/utils/emoji/search';
import { charactersOf } from '@/utils/emoji/tables';

interface Props extends ListProps {
  /** The text after the colon, in lower case. */
  term: string;
  /** Whether a text such as "+:smi" is a reaction to the newest message of the channel or thread. */
  canReact: boolean;
  channelId?: string;
  rootId?: string;
  customEmojis: readonly { name: string }[];
  skinTone: SkinCode;
}

/**
 * Below this length neither the local search nor the request to the server runs: "s" gives no
 * rows, while "sm" is searched in both.
 */
const SHORTEST_TERM = 2;
/**
 * The whole text must be a sign, a colon and a name without blanks or further colons. "+:smi"
 * passes, "ok +:smi" and "+:smi:" don't.
 */
const REACTION = /^[+-]:[^:\s]+$/;

export function EmojiSuggestionView(props: Props) {
  const { term, value, canReact, channelId, rootId, updateValue, onCountChange } = props;
  const serverUrl = useServerUrl();
  // `getItemLayout` states offsets without measuring, so this must equal the height that
  // `styles.row` gives a row. The row at index 3 is expected at 3 * rowHeight.
  const rowHeight = ROW_HEIGHT * useTextScale();
  const names = useNames(props);
  // Stores the emoji that the server finds. They then arrive through `customEmojis`.
  useDelayedSearch(term.length < SHORTEST_TERM ? undefined : term, (asked) => searchCustomEmojis(serverUrl, asked));

  const pick = (name: string) => {
    // Tests the whole field and not just the text before the caret, since the field is emptied
    // below and other text in it would be lost.
    if (canReact && REACTION.test(value)) {
      void handleReactionToLatestPost(serverUrl, name, { add: value.startsWith('+'), rootId, channelId });
      updateValue('', 0);
    } else {
      changeHead(props, (head) => completeEmoji(head, textOf(name)));
    }
  };
  return (
    <SuggestionList
      {...{ term, onCountChange }}
      getItemLayout={(_, index) => ({ index, length: rowHeight, offset: index * rowHeight })}
      keyOf={(name) => name}
      renderRow={(name) => <EmojiItem name={name} onPress={() => pick(name)} />}
      rows={names}
      testID="autocomplete.emoji_suggestion.flat_list"
    />
  );
}

/** Returns the names of the matching emoji. The search is slow, so the browser first draws the typed character. */
function useNames({ term: typed, skinTone, customEmojis }: Props) {
  const { locale } = useIntl();
  const term = useDeferredValue(typed);
  // Kept apart from the search, so that typing reuses the index and only another skin tone or list
  // of custom emojis rebuilds it.
  const index = useMemo(() => getEmojiIndex(skinTone, customEmojis), [skinTone, customEmojis]);
  return useMemo(() => (term.length < SHORTEST_TERM ? [] : searchEmojis(index, term, locale)), [index, term, locale]);
}

/** Returns the emoji's characters, or its name if it is an image. */
function textOf(name: string) {
  // A name that finds nothing here is treated like an image and written between colons, so "smi"
  // would become ":smi:".
  const emoji = getEmojiByName<never>(name, []);
  return emoji?.image && emoji.category !== 'custom' ? charactersOf(emoji) : `:${name}:`;
}

/**
 * The picture is hidden from screen readers, because the name beside it already says the same.
 */
function EmojiItem({ name, onPress }: { name: string; onPress: () => void }) {
  const styles = getStyleSheet(useTheme());
  const testID = `autocomplete.emoji_suggestion_item.${name}`;
  return (
    <SuggestionRow onPress={onPress} style={styles.row}>
      <View aria-hidden style={styles.emoji}>
        <Emoji emojiName={name} size={24} testID={testID} />
      </View>
      <Text numberOfLines={1} style={styles.name} testID={`${testID}.name`}>{`:${name}:`}</Text>
    </SuggestionRow>
  );
}

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor }) => ({
  row: { height: textSized(ROW_HEIGHT) },
  emoji: { alignItems: 'center', width: textSized(30) },
  name: { ...typography('Body', 100), color: centerChannelColor, flex: 1, fontSize: 15 },
}));
