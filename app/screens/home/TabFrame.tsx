import type { ReactNode } from 'react';
import { View } from 'react-native';
import Animated, { type DerivedValue, useAnimatedStyle } from 'react-native-reanimated';
import { RoundedHeaderContext } from '@/components/header/RoundedHeaderContext';
import { useSafeAreaInsets } from '@/hooks/device';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { useTabMove } from './use_tab_move';

interface Props {
  header: ReactNode;
  /** `headerHeight` and `lockValue` come from `useCollapsibleHeader`. */
  headerHeight: DerivedValue<number>;
  lockValue?: number;
  /** Fills the whole tab, so it has to leave room for the header. */
  children: ReactNode;
  testID: string;
}

/** A tab whose content scrolls under a header with a large title. */
export function TabFrame({ header, headerHeight, lockValue = 0, children, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  const { left, right } = useSafeAreaInsets();
  const belowHeader = useAnimatedStyle(() => ({ top: lockValue || headerHeight.value }), [lockValue, headerHeight]);
  return (
    <View style={styles.tab} testID={testID}>
      {header}
      <View style={[styles.content, { paddingLeft: left, paddingRight: right }, useTabMove()]}>
        <Animated.View style={[styles.band, belowHeader]}>
          <RoundedHeaderContext />
        </Animated.View>
        {children}
      </View>
    </View>
  );
}

/** A style for a list's content. It makes even a short list scroll far enough to collapse the header. */
export const belowLargeHeader = ({ largeHeight, headerOffset }: { largeHeight: number; headerOffset: number }) =>
  ({ minHeight: `calc(100% + ${headerOffset}px)`, paddingTop: largeHeight + 8 }) as const;

const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  tab: { backgroundColor: centerChannelBg, flex: 1, overflow: 'hidden' },
  content: { flex: 1 },
  band: { left: 0, position: 'absolute', right: 0 },
}));
