/*
 * Draws a card over a dark shade with a picture, two texts, two answers and an optional footer,
 * and manages how it closes. The close button, the answers, the footer and the hardware back press
 * all go through the `close` of `useClosing`. That starts the slide, calls `onClose` at once and
 * removes the overlay 300 ms later. An answer's `followUp` runs only after the removal, so it can
 * open another overlay without meeting this one.
 */
import { movementTime } from '@platform/device/reduced_motion';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { type MessageDescriptor, useIntl } from 'react-intl';
import { BackHandler, Text, View } from 'react-native';
import { Button } from '@/components/Button';
import { CloseButton } from '@/components/CloseButton';
import { LOW_WINDOW } from '@/constants/view';
import { useWindowDimensions } from '@/hooks/device';
import { SecurityManagerSingleton } from '@/managers/security_manager';
import { dismissOverlay } from '@/navigation/navigation';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import { changeOpacity } from '@/utils/theme/color';

interface Answer {
  /**
   * Its id also serves as the button's React key, so the two answers need different ids.
   */
  text: MessageDescriptor;
  /** Called when the overlay has been removed. */
  followUp?: () => unknown;
}

interface Props {
  componentId: string;
  illustration: ReactNode;
  title: MessageDescriptor;
  subtitle: MessageDescriptor;
  /**
   * Drawn before `yes` and with the weaker emphasis.
   */
  no: Answer;
  yes: Answer;
  /** Called as soon as the card is closed in any way. */
  onClose?: () => void;
  /** Draws what is shown below the buttons. */
  renderFooter?: (close: () => void) => ReactNode;
}

/**
 * Shared by the slide and the timer that removes the card. With a shorter timer the card would
 * vanish in the middle of its way.
 */
const SLIDE_MS = 300;

/** A question above all screens, with two answers. */
export function PromptCard({ componentId, illustration, title, subtitle, no, yes, ...props }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  // In a window lower than `LOW_WINDOW` the picture is left out, which leaves its room to the
  // texts and answers.
  const { height } = useWindowDimensions();
  const { isLeaving, close } = useClosing(componentId, props.onClose);
  return (
    <View nativeID={SecurityManagerSingleton.getShieldScreenId(componentId)} style={styles.shade}>
      <View style={[styles.card, isLeaving && styles.leaving]}>
        <View style={styles.close}>
          <CloseButton color={theme.centerChannelColor} size={24} onPress={() => close()} />
        </View>
        {height >= LOW_WINDOW && illustration}
        <Text role="heading" style={styles.title}>
          {formatMessage(title)}
        </Text>
        <Text style={styles.subtitle}>{formatMessage(subtitle)}</Text>
        <View style={styles.buttons}>
          {[no, yes].map((answer) => (
            <Button
              key={answer.text.id}
              theme={theme}
              size="lg"
              emphasis={answer === no ? 'tertiary' : 'primary'}
              text={formatMessage(answer.text)}
              onPress={() => close(answer.followUp)}
              buttonContainerStyle={styles.button}
            />
          ))}
        </View>
        {props.renderFooter?.(close)}
      </View>
    </View>
  );
}

/** Closes the card once. A timer removes it, since an interrupted animation doesn't tell that it has ended. */
function useClosing(componentId: string, onClose?: () => void) {
  const [isLeaving, setLeaving] = useState(false);
  // A ref changes at once, while `isLeaving` keeps its old value until the next render. With the
  // state alone, two quick presses could both get through and dismiss the overlay twice.
  const hasBegun = useRef(false);
  function close(followUp?: () => unknown) {
    // The first way of closing wins: an answer pressed during the slide no longer runs its
    // `followUp`.
    if (hasBegun.current) return;
    hasBegun.current = true;
    setLeaving(true);
    onClose?.();
    // `then` ignores an undefined `followUp`, as the close button and the back press leave it. If
    // the dismissal fails, the follow-up doesn't run.
    setTimeout(() => dismissOverlay(componentId).then(followUp), SLIDE_MS);
  }

  // Without a dependency list the listener is replaced after each render, so it calls the latest
  // `close` and with it the latest `onClose`.
  useEffect(() => {
    const subscription = BackHandler.addEventListener('hardwareBackPress', () => {
      close();
      // Tells React Native that the press is handled, so it isn't passed on to listeners
      // registered earlier.
      return true;
    });
    return () => subscription.remove();
  });
  return { isLeaving, close };
}

/**
 * The keyframes name only a start, so the card slides from below the window to its own place, and
 * `leaving` sends it back by a transition. A card taller than the window scrolls inside itself.
 * Two buttons of 145 with a gap of 10 need 300 in a row; with less room the second one wraps below
 * the first.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  shade: {
    alignItems: 'center',
    backgroundColor: 'rgba(0, 0, 0, 0.5)',
    flex: 1,
    justifyContent: 'center',
    overflow: 'hidden',
    padding: 10,
  },
  card: {
    alignItems: 'center',
    animationDuration: movementTime(SLIDE_MS),
    animationKeyframes: [{ from: { transform: 'translateY(100vh)' } }],
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 12,
    borderWidth: 1,
    maxHeight: '100%',
    maxWidth: 680,
    overflowY: 'auto',
    padding: 24,
    transitionDuration: `${SLIDE_MS}ms`,
    transitionProperty: 'transform',
    width: '100%',
  },
  leaving: { transform: 'translateY(100vh)' },
  close: { alignSelf: 'flex-start' },
  title: { ...typography('Heading', 600, 'SemiBold'), color: centerChannelColor, marginTop: 8, textAlign: 'center' },
  subtitle: {
    ...typography('Body', 200, 'Regular'),
    color: changeOpacity(centerChannelColor, 0.72),
    marginBottom: 24,
    marginTop: 8,
    textAlign: 'center',
  },
  buttons: { alignSelf: 'stretch', flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  button: { flexBasis: 145, flexGrow: 1 },
}));
