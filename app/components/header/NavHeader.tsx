/*
 * Draws a header over the top of a screen and shrinks it as the list below scrolls. One shared
 * scroll value drives the height of the whole, the shift of the large title and search field, and
 * the moment at which the bar's small title appears, so these stay in step without a new render. A
 * `lockValue` other than 0 takes the place of the scroll position in the first two. Properties
 * that the header doesn't pick out itself, among them `ref` and `hideHeader`, go on to the search
 * field.
 */
import type { Ref } from 'react';
import Animated, { type SharedValue, useAnimatedStyle, useSharedValue } from 'react-native-reanimated';
import type { SearchBarHandle, SearchBarProps } from '@/components/search/SearchBar';
import {
  LARGE_HEADER_TITLE_HEIGHT,
  SEARCH_INPUT_HEIGHT,
  SEARCH_INPUT_MARGIN,
  TABLET_HEADER_HEIGHT,
} from '@/constants/view';
import { MAX_OVERSCROLL } from '@/hooks/collapsible_header';
import { useIsTablet, useTextScale } from '@/hooks/device';
import { useHeaderHeight } from '@/hooks/header_height';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { textSized } from '@/theme/typography';
import { NavigationHeaderBar, type NavigationHeaderBarProps } from './NavigationHeaderBar';
import { NavigationHeaderLargeTitle } from './NavigationHeaderLargeTitle';
import { NavSearch } from './NavSearch';

interface Props
  extends Omit<NavigationHeaderBarProps, 'scrollValue' | 'titleShowsFrom'>,
    Omit<SearchBarProps, 'ref' | keyof NavigationHeaderBarProps> {
  /** The ref of the search field, which also receives all props that the header doesn't use. */
  ref?: Ref<SearchBarHandle>;
  isLargeTitle?: boolean;
  hasSearch?: boolean;
  /** How far the list below was scrolled. Pass this and the next two from `useCollapsibleHeader`. */
  scrollValue?: SharedValue<number>;
  lockValue?: number;
  /**
   * Isn't called here: it travels in `searchProps` to `NavSearch`, which calls it on focus.
   */
  hideHeader?: () => void;
}

/** The usual search field is higher than a tablet's header. */
const TABLET_FIELD_HEIGHT = TABLET_HEADER_HEIGHT - 2 * SEARCH_INPUT_MARGIN;

/** The header that a screen draws itself. It can have a large title and a search field. */
export function NavHeader({
  title = '',
  subtitle,
  subtitleCompanion,
  isLargeTitle = false,
  hasSearch = false,
  showBackButton,
  onBackPress,
  leftComponent,
  onTitlePress,
  rightButtons,
  scrollValue,
  lockValue = 0,
  ...searchProps
}: Props) {
  const styles = getStyleSheet(useTheme());
  const { defaultHeight, largeHeight, headerOffset } = useHeaderHeight();
  // Hooks can't be called conditionally, so this fallback exists even if a scroll value is passed.
  // It stays 0, which keeps a header without a list at its full height.
  const still = useSharedValue(0);
  const scrolled = scrollValue ?? still;
  const height = useAnimatedStyle(() => {
    // The subtraction binds before `||`, so scrolling doesn't reduce a lock. If the default height
    // were 100 and the large one 150, a large header scrolled by 30 would be 120 high, and
    // scrolled by 80 it would stop at 100 instead of 70. A negative scroll value makes it higher,
    // up to the limit below.
    const wanted = lockValue || (isLargeTitle ? largeHeight : defaultHeight) - scrolled.value;
    return { height: Math.min(Math.max(wanted, defaultHeight), largeHeight + MAX_OVERSCROLL) };
  }, [defaultHeight, isLargeTitle, largeHeight, lockValue, scrolled]);
  const moved = useAnimatedStyle(() => {
    // Unlocked, the shift is at most `headerOffset` either way. A locked title block is exactly
    // `lockValue` high, so this moves it out of its own place entirely.
    const offset = lockValue ? -lockValue : Math.min(Math.max(-scrolled.value, -headerOffset), headerOffset);
    return { transform: [{ translateY: offset }] };
  }, [headerOffset, lockValue, scrolled]);

  const titleHeight = LARGE_HEADER_TITLE_HEIGHT * useTextScale();
  // The bar's title appears after a scroll of this height less the title's own: with 96 and 40
  // that would be from 56 on.
  const largeTitleHeight = lockValue || headerOffset;
  const fieldHeight = useIsTablet() ? TABLET_FIELD_HEIGHT : SEARCH_INPUT_HEIGHT;
  return (
    <Animated.View style={[styles.header, height]}>
      <NavigationHeaderBar
        title={hasSearch ? '' : title}
        subtitle={isLargeTitle ? undefined : subtitle}
        subtitleCompanion={isLargeTitle ? undefined : subtitleCompanion}
        showBackButton={showBackButton}
        onBackPress={onBackPress}
        leftComponent={leftComponent}
        onTitlePress={onTitlePress}
        rightButtons={rightButtons}
        scrollValue={scrolled}
        titleShowsFrom={isLargeTitle ? largeTitleHeight - titleHeight : undefined}
      />
      {isLargeTitle && (
        <Animated.View style={[{ height: largeTitleHeight }, moved]}>
          <NavigationHeaderLargeTitle title={title} subtitle={hasSearch ? undefined : subtitle} />
        </Animated.View>
      )}
      {hasSearch && (
        <Animated.View style={[styles.search, { marginTop: textSized(-fieldHeight - SEARCH_INPUT_MARGIN) }, moved]}>
          <NavSearch {...searchProps} height={fieldHeight} />
        </Animated.View>
      )}
    </Animated.View>
  );
}

/**
 * As the header is absolute, it takes no room in the layout, and the content under it must leave
 * that room itself.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg }) => ({
  header: { backgroundColor: sidebarBg, left: 0, position: 'absolute', right: 0, top: 0, zIndex: 10 },
  search: { zIndex: 2 }, // above the bar, over which it moves
}));
