import { Platform } from '@platform/react_native/platform';
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/components/Button';
import { NavHeader } from '@/components/header/NavHeader';
import { BottomSheetContent } from '@/components/sheet/BottomSheetContent';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { BOTTOM_SHEET_ANDROID_OFFSET, BUTTON_HEIGHT, TITLE_HEIGHT } from '@/constants/bottom_sheet';
import { useIsTablet } from '@/hooks/device';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { getThemeFromState } from '@/navigation/navigation_options';
import { textSized } from '@/theme/typography';
import { bottomSheetSnapPoint } from '@/utils/device';
import { emptyFunction } from '@/utils/general';
import { States } from './States';

const TITLE = 'Ships in the harbour';
const SHIPS = ['Ferry', 'Schooner', 'Tug'];
const LONG = 'A title that doesn’t fit into the bar of any phone, whichever way it is held';

export const BottomSheetPreview = () => (
  <States
    of={(theme) => ({
      'opened by a press': (
        <View style={styles.start}>
          <Button onPress={openSheet} text="Open" theme={theme} />
        </View>
      ),
      'its content': <SheetContent />,
    })}
  />
);

const openSheet = () =>
  bottomSheet({
    closeButtonId: 'close-component-library',
    renderContent: () => <SheetContent />,
    snapPoints: [1, bottomSheetSnapPoint(SHIPS.length, ITEM_HEIGHT) + TITLE_HEIGHT + BUTTON_HEIGHT + MARGIN],
    theme: getThemeFromState(),
    title: TITLE,
  });

const MARGIN = Platform.select({ android: BOTTOM_SHEET_ANDROID_OFFSET, default: 0 });

function SheetContent() {
  return (
    <BottomSheetContent
      buttonIcon="check"
      buttonText="Let them sail"
      onPress={dismissBottomSheet}
      showButton
      showTitle={!useIsTablet()}
      testID="component_library.sheet"
      title={TITLE}
    >
      {SHIPS.map((ship) => (
        <SlideUpPanelItem key={ship} leftIcon="send" onPress={emptyFunction} text={ship} />
      ))}
    </BottomSheetContent>
  );
}

export const NavHeaderPreview = () => (
  <States
    of={() => ({
      'with all that it can have': (
        <Top>
          <NavHeader
            rightButtons={[{ iconName: 'magnify' }, { iconName: 'dots-vertical' }]}
            subtitle={LONG}
            title={LONG}
          />
        </Top>
      ),
      'with a large title and a search field': (
        <Top isHigh>
          <NavHeader hasSearch isLargeTitle showBackButton={false} title="Search" />
        </Top>
      ),
    })}
  />
);

const Top = ({ isHigh = false, children }: { isHigh?: boolean; children: ReactNode }) => (
  <View style={[styles.top, isHigh && styles.highTop]}>{children}</View>
);

const styles = StyleSheet.create({
  highTop: { height: textSized(145) },
  start: { alignSelf: 'flex-start' },
  top: { height: textSized(60) },
});
