/*
 * Shows the picked users as chips above a button, in a panel that slides open with the first user
 * and shut after the last. Its height is computed rather than left to the layout: the chips and
 * the button report their sizes through onLayout, and the sum drives both the height transition
 * and the place of the toast. The selection and the toast's visibility belong to the parent, which
 * is told through onRemove, onPress and setShowToast.
 */
import { Platform } from '@platform/react_native/platform';
import { useEffect, useRef, useState } from 'react';
import { type LayoutChangeEvent, ScrollView, View } from 'react-native';
import { Button } from '@/components/Button';
import { partId } from '@/components/part_id';
import { Toast } from '@/components/Toast';
import { toMilliseconds } from '@/constants/duration';
import type { GlyphName } from '@/constants/glyphs';
import { columnMargin } from '@/constants/view';
import type { UserModel } from '@/database/models/user';
import { useIsTablet, useSafeAreaInsets } from '@/hooks/device';
import { useKeyboardHeightWithDuration } from '@/hooks/keyboard';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import type { ApiUser } from '@/types/user';
import { changeOpacity } from '@/utils/theme/color';
import { USER_CHIP_BOTTOM_MARGIN, USER_CHIP_HEIGHT } from './SelectedChip';
import { SelectedUser } from './SelectedUser';

interface Props {
  /** The selected users by their ids. */
  selectedIds: Readonly<Record<string, UserModel | ApiUser | undefined>>;
  onRemove: (id: string) => void;
  /** Is also called if there are too many users. The screen decides what to do. */
  onPress: () => void;
  buttonIcon: GlyphName;
  buttonText: string;
  /** With more users, the button looks disabled. */
  maxUsers?: number;
  showToast?: boolean;
  setShowToast?: (show: boolean) => void;
  toastIcon?: GlyphName;
  toastMessage?: string;
  teammateNameDisplay: string;
  /** The height of the screen's lower part that the keyboard covers. */
  keyboardOverlap?: number;
  testID?: string;
}

const SCROLL_MARGIN_TOP = 20;
const SCROLL_MARGIN_BOTTOM = 12;
const MARGIN_BOTTOM = 20;
const TOAST_BOTTOM_MARGIN = 24;
const TOAST_MS = toMilliseconds({ seconds: 4 });
/** The height of two rows and a part of the third, which shows that there are more. */
const CHIPS_MAX_HEIGHT = (USER_CHIP_HEIGHT + USER_CHIP_BOTTOM_MARGIN) * 2 + USER_CHIP_HEIGHT * 0.33;

/** The selected users at the lower edge of a screen, with the button that continues. */
export function SelectedUsers({ selectedIds, keyboardOverlap = 0, testID, ...props }: Props) {
  const styles = getStyleSheet(useTheme());
  const [chipsHeight, setChipsHeight] = useState(0);
  // Can be known before the panel first opens, because the hidden button stays mounted and keeps
  // its full height through flexShrink: 0.
  const [buttonHeight, setButtonHeight] = useState(0);
  // Goes by the keys, so the key of a removed user must be gone; an undefined value would draw no
  // chip but hold the panel open.
  const isVisible = Object.keys(selectedIds).length > 0;
  // With one row of chips and a button of 48: 40 + 20 + 12 + 48 + 20 = 140. An explicit number
  // lets the height run through a transition.
  const height = isVisible ? chipsHeight + SCROLL_MARGIN_TOP + SCROLL_MARGIN_BOTTOM + buttonHeight + MARGIN_BOTTOM : 0;
  // Measures the content inside the ScrollView, which has its full height even when it scrolls.
  // The limit is (32 + 8) × 2 + 32 × 0.33 = 90.56, so three rows of 120 count as 90.56.
  const measure = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
    setChipsHeight(Math.min(layout.height, CHIPS_MAX_HEIGHT));
  // The toast stands outside the panel, whose hidden overflow would cut it off.
  return (
    <View style={[isVisible && styles.visible, useBottomMargin(keyboardOverlap)]}>
      <PanelToast {...props} bottom={TOAST_BOTTOM_MARGIN + height} />
      <View style={[styles.panel, { height }, !isVisible && styles.closed]}>
        <ScrollView style={styles.scroll}>
          <View onLayout={measure} style={styles.chips}>
            {Object.values(selectedIds).map(
              (user) =>
                user && (
                  <SelectedUser
                    key={user.id}
                    onRemove={props.onRemove}
                    teammateNameDisplay={props.teammateNameDisplay}
                    testID={partId(testID, 'selected_user')}
                    user={user}
                  />
                ),
            )}
          </View>
        </ScrollView>
        <View
          onLayout={({ nativeEvent }) => setButtonHeight(nativeEvent.layout.height)}
          style={[styles.button, !isVisible && styles.hiddenButton]}
        >
          <StartButton {...props} count={Object.keys(selectedIds).length} testID={testID} />
        </View>
      </View>
    </View>
  );
}

type ButtonProps = Pick<Props, 'onPress' | 'buttonIcon' | 'buttonText' | 'maxUsers' | 'testID'> & { count: number };

/**
 * The disabled look is only a look: the press still goes through to the parent. With maxUsers at
 * 7, seven users leave the button normal and eight make it pale. A maxUsers of 0 counts as no
 * limit, like undefined.
 */
function StartButton({ count, onPress, buttonIcon, buttonText, maxUsers, testID }: ButtonProps) {
  return (
    <Button
      buttonType={maxUsers && count > maxUsers ? 'disabled' : 'default'}
      emphasis="primary"
      iconName={buttonIcon}
      iconSize={20}
      onPress={() => onPress()}
      size="lg"
      testID={partId(testID, 'start.button')}
      text={buttonText}
      theme={useTheme()}
    />
  );
}

type ToastProps = Pick<Props, 'showToast' | 'setShowToast' | 'toastIcon' | 'toastMessage'> & { bottom: number };

function PanelToast({ showToast = false, setShowToast, toastIcon, toastMessage, bottom }: ToastProps) {
  const styles = getStyleSheet(useTheme());
  const insets = useSafeAreaInsets();
  // Holds the newest callback for the timer. If the effect below depended on setShowToast itself,
  // a parent that passes a new function on each render would restart the four seconds each time.
  const hide = useRef(setShowToast);
  useEffect(() => {
    hide.current = setShowToast;
  });
  // The cleanup stops the timer when the toast closes early or the panel unmounts, so an old timer
  // cannot close the next toast.
  useEffect(() => {
    if (!showToast) return;
    const timer = setTimeout(() => hide.current?.(false), TOAST_MS);
    return () => clearTimeout(timer);
  }, [showToast]);
  // Must stay below the hooks, which have to run in the same order on each render.
  if (!showToast) return null;
  return (
    <Toast
      animatedStyle={[styles.toastLayer, { bottom: bottom + insets.bottom }]}
      iconName={toastIcon}
      message={toastMessage}
      style={styles.toast}
    />
  );
}

/** Moves the panel with the keyboard. On an iPhone, `keyboardOverlap` also includes the system's lower bar. */
function useBottomMargin(keyboardOverlap: number) {
  const { duration } = useKeyboardHeightWithDuration();
  const isPhone = !useIsTablet();
  // With 300 covered, an iPhone gets a margin of 300 - 2 × 20 = 260, other devices 300. Without
  // the test for more than 0, a closed keyboard would give a margin of -40.
  const hasRoom = Platform.OS === 'ios' && isPhone && keyboardOverlap > 0;
  return {
    marginBottom: hasRoom ? keyboardOverlap - 2 * MARGIN_BOTTOM : keyboardOverlap,
    transitionDuration: `${duration}ms`,
    transitionProperty: 'margin-bottom',
  };
}

/**
 * A closed panel drops its border, which would stay as a line at height 0. The button's visibility
 * is part of the transition, so it fades for 100 ms before it is out of reach for presses and
 * screen readers; opacity alone would leave it within reach.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor, errorTextColor }) => {
  const shade = changeOpacity(centerChannelColor, 0.16);
  return {
    visible: { backgroundColor: centerChannelBg },
    panel: {
      borderBottomWidth: 0,
      borderColor: shade,
      borderTopLeftRadius: 12,
      borderTopRightRadius: 12,
      borderWidth: 1,
      boxShadow: `0 -12px 24px -12px ${shade}`,
      overflow: 'hidden',
      paddingHorizontal: columnMargin(20),
      transitionDuration: '250ms',
      transitionProperty: 'height',
    },
    closed: { borderWidth: 0 },
    scroll: {
      flexGrow: 0,
      marginBottom: SCROLL_MARGIN_BOTTOM,
      marginTop: SCROLL_MARGIN_TOP,
      maxHeight: CHIPS_MAX_HEIGHT,
    },
    chips: { flexDirection: 'row', flexWrap: 'wrap' },
    button: {
      flexShrink: 0,
      opacity: 1,
      transitionDuration: '500ms',
      transitionProperty: 'opacity, visibility',
      visibility: 'visible',
    },
    hiddenButton: { opacity: 0, transitionDuration: '100ms', visibility: 'hidden' },
    toast: { backgroundColor: errorTextColor },
    toastLayer: {
      animationDuration: '250ms',
      animationKeyframes: { from: { opacity: 0 }, to: { opacity: 1 } },
      opacity: 1,
      position: 'absolute',
    },
  };
});
