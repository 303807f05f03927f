/*
 * Swaps a single hand in the current skin tone for a row with all tones, and back. Both stay
 * mounted, the row on a layer above the hand, and `isExpanded` only changes the row's styles, so
 * that CSS transitions can run both ways. A chosen tone is saved by `SkinSelector`, which then
 * calls `collapse`; the hand changes once the new tone arrives in `skinTone`.
 */
import { Platform } from '@platform/react_native/platform';
import { useState } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, View } from 'react-native';
import { storeSkinEmojiSelectorTutorial } from '@/actions/local/global';
import { CloseButton } from '@/components/CloseButton';
import { Tooltip } from '@/components/tutorial/Tooltip';
import type { SkinCode } from '@/constants/emoji';
import { TouchableEmoji } from '@/screens/emoji_picker/TouchableEmoji';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { withSkinTone } from '@/utils/emoji/emoji';
import { DEFAULT_SKIN_TONE, SkinSelector } from './SkinSelector';
import { SkinSelectorTooltip } from './SkinSelectorTooltip';

interface Props {
  skinTone: SkinCode;
  /** Whether the search field is in use. The hand makes room for it then, and comes back for whoever tabs on to it. */
  isSearching: boolean;
  isTablet: boolean;
  tutorialWatched: boolean;
}

/** A hand in the user's skin tone. A press shows all skin tones in its place. */
export function SkinToneSelector({ skinTone, isSearching, isTablet, tutorialWatched }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const [isExpanded, setExpanded] = useState(false);
  // Hides the tooltip at once, without waiting for `tutorialWatched` to change after the action
  // has stored it.
  const [isTooltipClosed, setTooltipClosed] = useState(false);
  const collapse = () => setExpanded(false);
  const closeTooltip = () => {
    setTooltipClosed(true);
    storeSkinEmojiSelectorTutorial();
  };

  // One element for two places: before the tones on a phone, after them on a tablet.
  const closeButton = <CloseButton color={theme.centerChannelColor} onPress={collapse} size={24} />;
  return (
    <>
      <View style={[styles.hand, isSearching && styles.handAway]}>
        <Tooltip
          content={<SkinSelectorTooltip onClose={closeTooltip} />}
          contentStyle={isTablet && styles.tooltipOnTablet}
          isVisible={!tutorialWatched && !isTooltipClosed && !isExpanded && !isSearching}
          onClose={closeTooltip}
          placement={isTablet ? 'left' : 'top'}
        >
          <TouchableEmoji
            aria-label={formatMessage(DEFAULT_SKIN_TONE)}
            name={withSkinTone('hand', skinTone)}
            onEmojiPress={() => setExpanded(true)}
            size={28}
            style={styles.handButton}
          />
        </Tooltip>
      </View>
      <View style={styles.stage}>
        <View style={[styles.tones, !isExpanded && styles.tonesAway]}>
          {!isTablet && closeButton}
          <SkinSelector onSelectSkin={collapse} selected={skinTone} />
          {isTablet && closeButton}
        </View>
      </View>
    </>
  );
}

/**
 * A width in numbers, because a CSS transition to 0 can't start from an automatic width.
 */
const HAND_WIDTH = Platform.select({ android: 42, default: 38 });

/**
 * A transition takes its timing from the style being entered. The hand therefore leaves within 50
 * ms, but comes back after a wait of 700 ms, its opacity complete at 1050 ms. The stage lets
 * presses through to the hand, and cuts off the row while it is shifted: in a width of 360,
 * `tonesAway` moves it 360 - 122 = 238 to the right. Its `visibility` keeps the hidden tones from
 * being focused, and is in the transition so that the row stays visible until it has faded.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg }) => ({
  hand: {
    alignItems: 'flex-end',
    transitionDelay: '700ms',
    transitionDuration: '300ms, 350ms',
    transitionProperty: 'width, opacity',
    width: HAND_WIDTH,
  },
  handAway: { opacity: 0, pointerEvents: 'none', transitionDelay: '0ms', transitionDuration: '50ms', width: 0 },
  handButton: { height: 34, width: 32 },
  tooltipOnTablet: { maxWidth: 352 },

  stage: { ...StyleSheet.absoluteFill, overflow: 'hidden', pointerEvents: 'box-none' },
  tones: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    flex: 1,
    flexDirection: 'row',
    gap: 12,
    transitionDuration: '250ms',
    transitionProperty: 'transform, opacity, visibility',
  },
  tonesAway: { opacity: 0, transform: 'translateX(100%) translateX(-122px)', visibility: 'hidden' },
}));
