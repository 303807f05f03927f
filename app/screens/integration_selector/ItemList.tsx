/*
 * Draws the channels or options that the hooks in `use_items` deliver, one `ItemRow` for each. It
 * holds no state: loading, failure and retry come in as props and decide what stands below the
 * rows or in their place. The footer shows progress or an offer to retry, and the empty text
 * appears only when neither applies.
 */
import { FlatList, Text, View } from 'react-native';
import { FormText } from '@/components/form/FormText';
import type { SelectableItem } from '@/components/form/selected_items';
import { FormattedText } from '@/components/formatted/FormattedText';
import { Loading } from '@/components/Loading';
import { ServerLoadError } from '@/components/ServerLoadError';
import { t } from '@/i18n/messages';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, quietText } from '@/utils/theme/color';
import { ItemRow } from './ItemRow';
import { keyOf } from './selected_items';

interface Props {
  items: readonly SelectableItem[];
  onPress: (item: SelectableItem) => void;
  /** The selected items by their keys. Undefined if a press on an item ends the selection at once. */
  selection?: ReadonlyMap<string, unknown>;
  /**
   * Takes precedence over `retry`: while it is true, the footer shows the progress and not the
   * error.
   */
  isLoading: boolean;
  loadingText: string;
  /** Whether an empty list shows a text that nothing was found. */
  saysNothing: boolean;
  /** Why the list couldn't be loaded. */
  failure?: string;
  /** Loads the list again. Only set after a failure. */
  retry?: () => void;
  /** Called when the user scrolls near the end of the list. */
  loadMore?: () => void;
}

/**
 * `empty` collects the remaining props, of which `Empty` reads `failure` and `saysNothing`.
 */
export function ItemList({ items, onPress, selection, isLoading, loadingText, loadMore, retry, ...empty }: Props) {
  const styles = getStyleSheet(useTheme());
  // The empty component is held back during loading and after a failure with `retry`, as "No
  // Results" would be untrue then. Taps are let through while the keyboard is open, so the first
  // press after typing already picks a row. `selection?.has` yields undefined without a selection,
  // which `ItemRow` treats differently from false.
  return (
    <FlatList
      data={items}
      initialNumToRender={15}
      keyboardShouldPersistTaps="always"
      keyExtractor={keyOf}
      ListEmptyComponent={isLoading || retry ? undefined : <Empty {...empty} />}
      ListFooterComponent={
        isLoading ? (
          <View style={styles.loading}>
            <Loading />
            <Text style={styles.loadingText}>{loadingText}</Text>
          </View>
        ) : (
          retry && <ServerLoadError isOnCenterBg onRetry={retry} />
        )
      }
      maxToRenderPerBatch={16}
      onEndReached={loadMore}
      renderItem={({ item }) => (
        <ItemRow
          item={item}
          onPress={onPress}
          selected={selection?.has(keyOf(item))}
          testID={`integration_selector.custom_list.item.${keyOf(item)}`}
        />
      )}
      style={styles.list}
      testID="integration_selector.custom_list"
    />
  );
}

/**
 * A failure wins over "No Results". Since this is drawn only for a list without items, a failed
 * lookup stays unmentioned as long as some known options still match.
 */
function Empty({ failure, saysNothing }: Pick<Props, 'failure' | 'saysNothing'>) {
  const styles = getStyleSheet(useTheme());
  if (failure) {
    return (
      <View role="alert" style={styles.failure} testID="integration_selector.failure">
        <FormText style={styles.failureText} value={failure} />
      </View>
    );
  }
  return saysNothing ? <FormattedText {...NO_RESULTS} aria-live="polite" style={styles.nothing} /> : null;
}

const NO_RESULTS = { id: t('mobile.custom_list.no_results'), defaultMessage: 'No Results' };

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelColor, errorTextColor }) => ({
  failure: { alignSelf: 'center', maxWidth: '100%', padding: 32 },
  failureText: { ...typography('Body', 200), color: errorTextColor },
  list: { flex: 1 },
  loading: { alignItems: 'center', gap: 8, padding: 20 },
  loadingText: { ...typography('Body', 100), color: quietText(centerChannelColor) },
  nothing: {
    ...typography('Heading', 400, 'Regular'),
    color: changeOpacity(centerChannelColor, 0.5),
    padding: 32,
    textAlign: 'center',
  },
}));
