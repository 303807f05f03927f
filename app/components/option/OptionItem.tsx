/*
 * Draws a row with a label and, depending on `type`, a control at its end, and tells the owner
 * when it is pressed. `OptionItem` chooses the outer element, which decides what can be pressed.
 * `OptionLabel` and `OptionControl` fill it and get the same props, including the `testID` from
 * which they build their own. The row holds no state: `selected` comes from the owner, who has to
 * pass a new value after an action.
 */
import { SwitchRow } from '@platform/react_native/SwitchRow';
import { useIntl } from 'react-intl';
import {
  type LayoutChangeEvent,
  Pressable,
  type StyleProp,
  Switch,
  Text,
  type TextStyle,
  View,
  type ViewStyle,
} from 'react-native';
import { dimsOnPress } from '@/components/press_feedback';
import { TouchMargin } from '@/components/TouchMargin';
import { useTextScale } from '@/hooks/device';
import { useLabelSide } from '@/hooks/label_side';
import { isRightToLeft } from '@/i18n/locale';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity, colouredText } from '@/utils/theme/color';
import { OptionIcon, type OptionIconSource } from './OptionIcon';
import { RadioItem, type RadioItemProps } from './RadioItem';
import { switchColors } from './switch_colors';

interface CommonProps {
  label: string;
  /** Whether a long label may fill more than two lines. The row then gets its own padding. */
  wrapsLabel?: boolean;
  description?: string;
  /** Without it the description is shown whole. */
  descriptionNumberOfLines?: number;
  /** Whether to draw the description beside the label. */
  inline?: boolean;
  icon?: OptionIconSource;
  iconColor?: string;
  /** A short text behind the label, at the end of the row. */
  info?: string;
  selected?: boolean;
  value?: string;
  onRemove?: () => void;
  destructive?: boolean;
  radioItemProps?: Pick<RadioItemProps, 'checkedBody'>;
  containerStyle?: StyleProp<ViewStyle>;
  labelContainerStyle?: StyleProp<ViewStyle>;
  arrowStyle?: StyleProp<TextStyle>;
  optionLabelTextStyle?: StyleProp<TextStyle>;
  optionDescriptionTextStyle?: StyleProp<TextStyle>;
  onLayout?: (event: LayoutChangeEvent) => void;
  testID?: string;
}

/** The props of a row with a switch. */
interface SwitchProps extends CommonProps {
  type: 'toggle';
  action?: (isOn: boolean) => void;
}

export interface RowProps extends CommonProps {
  /** What is drawn at the end of the row. With "none" or no type, the row can't be pressed. */
  type?: 'default' | 'select' | 'radio' | 'arrow' | 'remove' | 'none';
  /** Receives `value`, or "". */
  action?: (value: string) => void;
}

/**
 * `type` tells the two apart: with "toggle" the action receives a boolean, otherwise a string.
 */
export type OptionItemProps = SwitchProps | RowProps;

export const ITEM_HEIGHT = 48;

/**
 * `lines` counts the lines of the description. The row doesn't use this result: it sets
 * `ITEM_HEIGHT` as its least height and grows with its content.
 */
export const getItemHeightWithDescription = (lines: number) => Math.max(ITEM_HEIGHT, 26 + 16 * lines);

export function OptionItem({ testID = 'optionItem', ...given }: OptionItemProps) {
  const styles = getStyleSheet(useTheme());
  // Puts the default `testID` back among the props, because the parts need one.
  const props = { ...given, testID };
  const { containerStyle, onLayout } = props;
  const frame = { testID, ...(onLayout && { onLayout }) };
  const rowStyle = [styles.row, containerStyle];
  const content = (
    <>
      <OptionLabel {...props} />
      <OptionControl {...props} />
    </>
  );

  // The row gets no press handler of its own here. `OptionControl` hands the action to the
  // `Switch`, and a second handler could tell one press twice.
  if (props.type === 'toggle') {
    return (
      <SwitchRow {...frame} style={rowStyle}>
        {content}
      </SwitchRow>
    );
  }
  // Without a type the row can't be pressed, even if it has an action. After this check and the
  // one before, `action` is known to take a string.
  if (!props.type || props.type === 'none') {
    return (
      <View {...frame} style={rowStyle}>
        {content}
      </View>
    );
  }
  const { action, value, type, selected = false } = props;
  const onPress = () => action?.(value || '');
  // The cross stands beside the pressable part and not within it, so pressing it doesn't also run
  // the row's action. The frame and `containerStyle` therefore belong to a plain `View` around
  // both.
  if (type === 'remove') {
    return (
      <View {...frame} style={rowStyle}>
        <Pressable role="button" onPress={onPress} style={dimsOnPress([styles.row, styles.besideButton])}>
          {content}
        </Pressable>
        <RemoveButton {...props} />
      </View>
    );
  }
  // A "select" row is also a radio button for assistive technology, though it shows a check mark.
  // The other rows have no checked state, so the attribute is left out.
  const isChoice = type === 'select' || type === 'radio';
  return (
    <Pressable
      {...frame}
      role={isChoice ? 'radio' : 'button'}
      aria-checked={isChoice ? selected : undefined}
      onPress={onPress}
      style={dimsOnPress(rowStyle)}
    >
      {content}
    </Pressable>
  );
}

type PartProps = OptionItemProps & { testID: string };

function OptionLabel(props: PartProps) {
  const { label, description, inline = false, icon, iconColor, info, destructive, type, testID } = props;
  const { selected = false } = props;
  const styles = getStyleSheet(useTheme());
  // Without a description, `inline` has no effect and the label gets its usual style.
  const isInline = inline && Boolean(description);
  // Stands last in the style lists below, so it also wins over the text styles that the owner
  // passes.
  const color = destructive && styles.destructive;
  const hasLargeText = useTextScale() > 1;
  const side = useLabelSide();
  const isReversed = isRightToLeft(useIntl().locale);
  const isWhole = props.wrapsLabel || hasLargeText || type === 'toggle'; // the end tells what a switch does
  // Large text may push the value onto a line of its own. In a right-to-left language it stays
  // beside the label.
  const mayWrapInfo = Boolean(info) && hasLargeText && !isReversed;
  return (
    <View style={[styles.labelGroup, mayWrapInfo && styles.wrapping, props.labelContainerStyle]}>
      {icon && (
        <View style={styles.icon}>
          <OptionIcon icon={icon} iconColor={iconColor} destructive={destructive} />
        </View>
      )}
      {type === 'radio' && (
        <RadioItem
          {...props.radioItemProps}
          selected={selected}
          testID={`${testID}.${selected ? '' : 'not_'}selected`}
        />
      )}
      <View
        style={[
          isInline ? styles.inlineTexts : [styles.texts, !description && !props.wrapsLabel && styles.labelAlone],
          isReversed && styles.last,
          mayWrapInfo && icon && styles.besideIcon,
        ]}
      >
        <Text
          numberOfLines={isWhole ? undefined : 2}
          style={[isInline ? styles.inlineLabel : styles.label, side, props.optionLabelTextStyle, color]}
          testID={`${testID}.label`}
        >
          {label}
        </Text>
        {Boolean(description) && (
          <Text
            numberOfLines={props.descriptionNumberOfLines}
            style={[
              isInline ? styles.inlineDescription : styles.description,
              side,
              props.optionDescriptionTextStyle,
              color,
            ]}
            testID={`${testID}.description`}
          >
            {description}
          </Text>
        )}
      </View>
      {Boolean(info) && (
        <Text
          numberOfLines={1}
          style={[styles.info, isReversed ? styles.infoBefore : styles.infoAfter, mayWrapInfo && styles.wrapped, color]}
          testID={`${testID}.info`}
        >
          {info}
        </Text>
      )}
    </View>
  );
}

/** Draws the element at the end of the row. */
function OptionControl(props: PartProps) {
  // Draws nothing for "radio", whose button `OptionLabel` puts before the label, nor for "remove",
  // whose cross is a separate button. The `Switch` shows `selected`, so it stays where it was if
  // the owner doesn't change that after a press.
  const { type, label, selected = false, testID } = props;
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  return (
    <>
      {type === 'select' && selected && (
        <GlimmarkIcon name="check" size={24} style={styles.check} testID={`${testID}.selected`} />
      )}
      {type === 'arrow' && <GlimmarkIcon name="chevron-right" size={24} style={[styles.arrow, props.arrowStyle]} />}
      {type === 'toggle' && (
        <Switch
          accessibilityLabel={label}
          onValueChange={props.action}
          style={styles.switch}
          testID={`${testID}.toggled.${selected}.button`}
          value={selected}
          {...switchColors(theme, { isOn: selected })}
        />
      )}
    </>
  );
}

function RemoveButton({ label, onRemove, testID }: PartProps) {
  const { formatMessage } = useIntl();
  const styles = getStyleSheet(useTheme());
  // The name includes the label, as in "Remove: Ann", so that a screen reader can tell the crosses
  // of several rows apart.
  const remove = formatMessage({ id: t('mobile.manage_members.remove'), defaultMessage: 'Remove' });
  return (
    <Pressable
      role="button"
      aria-label={`${remove}: ${label}`}
      onPress={onRemove}
      style={dimsOnPress(styles.remove)}
      testID={`${testID}.remove.button`}
    >
      <TouchMargin size={11} />
      <GlimmarkIcon name="close" size={18} style={styles.removeGlyph} />
    </Pressable>
  );
}

/**
 * `labelGroup` takes the room that the control leaves and keeps at least half of the row.
 */
const getStyleSheet = makeStyleSheetFromTheme((theme) => {
  const color = theme.centerChannelColor;
  // `besideIcon` leaves 40 free, the icon's width of 24 and its margin of 16. Without this limit a
  // long label could wrap below its icon. `last` moves the texts behind the value, whose order is
  // 0 by default, so in a right-to-left language the value stands at the left and the label at the
  // right. `infoAfter` pushes the value to the right edge, also on a line of its own, where
  // `wrapped` lifts its limit of half the width.
  return {
    row: { alignItems: 'center', flexDirection: 'row', gap: 16, minHeight: ITEM_HEIGHT },
    besideButton: { flexGrow: 1, flexShrink: 1 },

    labelGroup: { alignItems: 'center', flexDirection: 'row', flexGrow: 1, flexShrink: 1, minWidth: '50%' },
    wrapping: { flexWrap: 'wrap' },
    icon: { marginRight: 16 },
    besideIcon: { maxWidth: 'calc(100% - 40px)' },
    texts: { flexGrow: 1, flexShrink: 1 },
    labelAlone: { paddingVertical: 6 },
    label: { ...typography('Body', 200), color, hyphens: 'auto' },
    description: { ...typography('Body', 75), color: changeOpacity(color, 0.64), marginTop: 2 },
    inlineTexts: { flexDirection: 'row', flexShrink: 1, gap: 4 },
    inlineLabel: { ...typography('Body', 200, 'SemiBold'), color },
    inlineDescription: { ...typography('Body', 200), color, flexShrink: 1 },
    destructive: { color: colouredText(theme.dndIndicator, color) },

    info: {
      ...typography('Body', 100),
      color: changeOpacity(color, 0.56),
      flexShrink: 0,
      maxWidth: '50%',
    },
    infoAfter: { marginLeft: 'auto', paddingLeft: 16, textAlign: 'right' },
    wrapped: { maxWidth: '100%' },
    infoBefore: { paddingRight: 16, textAlign: 'left' },
    last: { order: 1 },
    check: { color: theme.linkColor },
    arrow: { color: changeOpacity(color, 0.32) },
    switch: { height: 24, width: 48 },
    remove: { marginRight: 16 },
    removeGlyph: { color: changeOpacity(color, 0.64) },
  };
});
