import { Platform } from '@platform/react_native/platform';
import { memo, type ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { Pressable, Text, View } from 'react-native';
import Animated, { type SharedValue, useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { dimsOnPress } from '@/components/press_feedback';
import type { GlyphName } from '@/constants/glyphs';
import { useSafeAreaInsets } from '@/hooks/device';
import { useDefaultHeaderHeight } from '@/hooks/header_height';
import { t } from '@/i18n/messages';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';
import { HEADER_ICON_SIZE, HeaderPressable, type HeaderPressableProps } from './HeaderPressable';

/**
 * The icon's name doubles as the React key, and the other fields are spread onto the pressable,
 * after its default properties.
 */
interface HeaderRightButton extends Omit<HeaderPressableProps, 'accessibilityLabel' | 'children' | 'margin'> {
  /** Must be different for each button. */
  iconName: GlyphName;
  color?: string;
  /** The name for screen readers. By default it is the icon's name. */
  accessibilityLabel?: string;
}

export interface NavigationHeaderBarProps {
  title?: string;
  subtitle?: string;
  /** An element after the subtitle. */
  subtitleCompanion?: ReactNode;
  showBackButton?: boolean;
  onBackPress?: () => void;
  /** An element in the back button. Its text becomes part of the button's name. */
  leftComponent?: ReactNode;
  onTitlePress?: () => void;
  rightButtons?: readonly HeaderRightButton[];
  scrollValue: SharedValue<number>;
  /** How far the list must be scrolled before the title appears. Until then a larger title is visible. */
  titleShowsFrom?: number;
}

/**
 * Is known when the module loads, so the style sheet below can choose whole style objects with it.
 */
const isIPhone = Platform.OS === 'ios';

/**
 * `memo` compares properties by identity, so a caller that creates a new `rightButtons` array or
 * handler on each render gets a new render here too. Scrolling doesn't cause one, as the shared
 * value remains the same object.
 */
export const NavigationHeaderBar = memo(function NavigationHeaderBar(props: NavigationHeaderBarProps) {
  const { showBackButton = true, onBackPress, leftComponent, rightButtons = [] } = props;
  const { formatMessage } = useIntl();
  const { sidebarHeaderTextColor } = useTheme();
  const styles = getStyleSheet(useTheme());
  const { top } = useSafeAreaInsets();
  const height = useDefaultHeaderHeight();
  // Names the pressable directly if it holds only the icon. With a `leftComponent` the label moves
  // to the icon instead, because a label on the pressable would replace the component's text
  // rather than add to it.
  const back = formatMessage({ id: t('generic.back'), defaultMessage: 'Back' });
  return (
    <View style={[styles.bar, { height, paddingTop: top }]}>
      <View style={isIPhone && styles.side}>
        {showBackButton && (
          <HeaderPressable
            accessibilityLabel={leftComponent ? undefined : back}
            margin={20}
            onPress={onBackPress}
            testID="navigation.header.back"
          >
            <GlimmarkIcon
              accessibilityLabel={leftComponent ? back : undefined}
              name={isIPhone ? 'arrow-back-ios' : 'arrow-left'}
              size={HEADER_ICON_SIZE}
              color={sidebarHeaderTextColor}
            />
            {leftComponent}
          </HeaderPressable>
        )}
      </View>
      <Titles {...props} isIndented={showBackButton && !leftComponent} />
      <View style={[styles.buttons, isIPhone && styles.side]}>
        {rightButtons.map(({ iconName, color = sidebarHeaderTextColor, accessibilityLabel, ...button }, index) => (
          <HeaderPressable
            key={iconName}
            accessibilityLabel={accessibilityLabel ?? iconName.replaceAll('-', ' ')}
            margin={index === rightButtons.length - 1 ? LAST_BUTTON_MARGIN : BUTTON_MARGIN}
            {...button}
          >
            <GlimmarkIcon name={iconName} size={HEADER_ICON_SIZE} color={color} />
          </HeaderPressable>
        ))}
      </View>
    </View>
  );
});

/**
 * `isIndented` is true only for a back button without a `leftComponent`; it adds a left margin
 * except on iOS.
 */
type TitlesProps = NavigationHeaderBarProps & { isIndented: boolean };

function Titles({ onTitlePress, scrollValue, titleShowsFrom, isIndented, ...texts }: TitlesProps) {
  const styles = getStyleSheet(useTheme());
  // Without a threshold there is no larger title, so this one is always opaque and acts as the
  // heading. With one, it remains hidden from screen readers even after it has faded in, since
  // otherwise the same title would be read twice.
  const isAlone = titleShowsFrom === undefined;
  const fade = useAnimatedStyle(() => {
    if (isAlone) return { opacity: 1 };
    const isSeen = scrollValue.value >= titleShowsFrom;
    // Appears gently in 200 ms but leaves in 50 ms, so that it hardly overlaps with the larger
    // title when that comes back into view.
    return { opacity: withTiming(isSeen ? 1 : 0, { duration: isSeen ? 200 : 50 }) };
  }, [isAlone, scrollValue, titleShowsFrom]);
  return (
    <Animated.View
      aria-hidden={!isAlone}
      role={isAlone && texts.title ? 'heading' : undefined}
      style={[styles.titles, isIndented && styles.indented, fade]}
    >
      {onTitlePress ? (
        <Pressable role="button" onPress={onTitlePress} style={dimsOnPress()}>
          <TitleTexts {...texts} />
        </Pressable>
      ) : (
        <TitleTexts {...texts} />
      )}
    </Animated.View>
  );
}

/**
 * `Boolean()` matters for an empty title: a bare `title &&` would yield the empty string itself as
 * a child, and React Native accepts strings only inside `Text`. The second row also appears for a
 * companion without a subtitle.
 */
function TitleTexts({ title, subtitle, subtitleCompanion }: Partial<NavigationHeaderBarProps>) {
  const styles = getStyleSheet(useTheme());
  return (
    <>
      {Boolean(title) && (
        <Text numberOfLines={1} style={styles.title} testID="navigation.header.title">
          {title}
        </Text>
      )}
      {(Boolean(subtitle) || subtitleCompanion) && (
        <View style={styles.subtitleRow}>
          <Text numberOfLines={1} style={styles.subtitle} testID="navigation.header.subtitle">
            {subtitle}
          </Text>
          {subtitleCompanion}
        </View>
      )}
    </>
  );
}

/**
 * The row has a gap of 10 between buttons, which the right 5 of one and the left 5 of the next
 * fill exactly without overlapping.
 */
const BUTTON_MARGIN = { top: 20, bottom: 10, left: 5, right: 5 };
/**
 * The 16 on the right equals the bar's horizontal padding, so it extends to the bar's edge.
 */
const LAST_BUTTON_MARGIN = { ...BUTTON_MARGIN, right: 16 };

/**
 * Both sides start from a width of 0 and grow equally, so the left one takes its share even when
 * it has no back button. Their automatic minimum width keeps them from becoming narrower than
 * their content, in which case the title shrinks and may be off centre.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ sidebarBg, sidebarHeaderTextColor }) => ({
  bar: { alignItems: 'center', backgroundColor: sidebarBg, flexDirection: 'row', paddingHorizontal: 16, zIndex: 1 },
  buttons: { flexDirection: 'row', gap: 10, justifyContent: 'flex-end' },

  // On an iPhone the title is centred, which needs two sides of the same width.
  side: { flexBasis: 0, flexGrow: 1, minWidth: 'auto' },
  titles: isIPhone ? { flexShrink: 1, paddingHorizontal: 8 } : { flex: 1, marginRight: 10 },
  indented: isIPhone ? {} : { marginLeft: 20 },
  title: { ...typography('Heading', 300), color: sidebarHeaderTextColor, textAlign: isIPhone ? 'center' : 'left' },
  subtitleRow: { alignItems: 'center', flexDirection: 'row', justifyContent: isIPhone ? 'center' : 'flex-start' },
  subtitle: { ...typography('Body', 75), color: changeOpacity(sidebarHeaderTextColor, 0.72), flexShrink: 1 },
}));
