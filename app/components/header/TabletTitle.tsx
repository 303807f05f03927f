/*
 * Shows a centred title with an optional text button at the right. The title gets the focus
 * through a hook once the screen has been entered, so a screen reader can start there. The button
 * is placed outside the normal layout, which is why the title stays in the middle whether or not
 * there is one.
 */
import { useRef } from 'react';
import { Pressable, Text, type TextInstance, View } from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { useFocusAfterEnter } from '@/hooks/use_focus_after_enter';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /**
   * Is cut to one line if it is too long.
   */
  title: string;
  /** The label of the button. Without it there is no button. */
  action?: string;
  enabled?: boolean;
  /**
   * Is called without the press event, so a handler with optional parameters doesn't receive it by
   * accident.
   */
  onPress?: () => void;
  /**
   * Is a prefix: with `edit` and the action `Save`, the title gets `edit.title` and the button
   * `edit.save.button`. The latter follows the label, so it changes along with the label's
   * wording.
   */
  testID: string;
}

/** The header of a settings screen that a tablet shows beside the account tab's rows. */
export function TabletTitle({ title, action, enabled = true, onPress, testID }: Props) {
  const styles = getStyleSheet(useTheme());
  // The heading has a `tabIndex` of -1, which lets code focus it but keeps it out of the
  // keyboard's tab order.
  const heading = useRef<TextInstance>(null);
  useFocusAfterEnter(heading);
  return (
    <View style={styles.bar}>
      <Text
        ref={heading}
        role="heading"
        numberOfLines={1}
        tabIndex={-1}
        style={styles.title}
        testID={`${testID}.title`}
      >
        {title}
      </Text>
      {action ? (
        <Pressable
          role="button"
          disabled={!enabled}
          onPress={() => onPress?.()}
          style={dimsOnPress(styles.button)}
          testID={`${testID}.${action.toLowerCase()}.button`}
        >
          <TouchMargin size={10} />
          <Text style={[styles.action, !enabled && styles.disabled]}>{action}</Text>
        </Pressable>
      ) : null}
    </View>
  );
}

/**
 * The padding of 100 on both sides keeps a long title clear of the button while leaving it
 * centred. With both `top` and `bottom` at 0, the button is as high as the bar, and its text is
 * centred by `justifyContent`.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ buttonBg, centerChannelBg, centerChannelColor }) => ({
  bar: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    borderBottomColor: changeOpacity(centerChannelColor, 0.08),
    borderBottomWidth: 1,
    justifyContent: 'center',
    minHeight: 56,
    paddingHorizontal: 100,
  },
  title: { ...typography('Body', 300, 'SemiBold'), color: centerChannelColor },
  button: { bottom: 0, justifyContent: 'center', position: 'absolute', right: 20, top: 0 },
  action: { ...typography('Body', 200, 'SemiBold'), color: buttonBg },
  disabled: { color: changeOpacity(centerChannelColor, 0.7) },
}));
