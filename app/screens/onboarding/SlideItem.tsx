import { movementTime } from '@platform/device/reduced_motion';
import type { ComponentType, CSSProperties, ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, Text, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import type { Theme } from '@/constants/preferences';
import { LOW_WINDOW } from '@/constants/view';
import { useWindowDimensions } from '@/hooks/device';
import { useTheme } from '@/theme/theme_context';
import { typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { fittedSize, longestWord } from './fitted_size';
import { drifts } from './pager_motion';
import { SLIDES } from './slides';

interface Props {
  Picture: ComponentType<{ theme: Theme }>;
  title: CatalogueText;
  description: CatalogueText;
  index: number;
  width: number;
}

const WIDEST_TEXT = 520;

/** If there isn't enough room, the picture shrinks, and then the slide scrolls. */
export function SlideItem({ Picture, title, description, index, width }: Props) {
  const theme = useTheme();
  const isLow = useWindowDimensions().height < LOW_WINDOW;
  const paddingHorizontal = index === SLIDES.length - 1 ? 50 : 20;
  const heading = useIntl().formatMessage(title);
  const room = Math.min(isLow ? width / 2 : width, WIDEST_TEXT) - 2 * paddingHorizontal;
  const fontSize = fittedSize(index === 0 ? 66 : 40, longestWord(heading), `${room}px`);
  return (
    <View style={[styles.slide, isLow && styles.lowSlide, { width }]}>
      <Moving index={index} windows={2} entranceMs={600} place={isLow ? beside : above}>
        <Picture theme={theme} />
      </Moving>
      <View style={isLow ? styles.textBeside : styles.textBelow}>
        <Moving index={index} windows={0.6} entranceMs={800}>
          <Text role="heading" style={[styles.title, { color: theme.centerChannelColor, fontSize, paddingHorizontal }]}>
            {heading}
          </Text>
        </Moving>
        <Moving index={index} windows={0.2} entranceMs={1000}>
          <FormattedText
            {...description}
            style={[styles.description, { paddingHorizontal, color: changeOpacity(theme.centerChannelColor, 0.64) }]}
          />
        </Moving>
      </View>
    </View>
  );
}

interface MovingProps {
  index: number;
  /** How far it moves in addition to its slide, in widths of the window. */
  windows: number;
  /** How long this part takes to slide in on the first slide, in milliseconds. */
  entranceMs: number;
  place?: CSSProperties;
  children: ReactNode;
}

function Moving({ index, windows, entranceMs, place, children }: MovingProps) {
  const enters = index === 0;
  return (
    <div style={{ ...centred, ...place, ...drifts(index, windows) }}>
      <View
        style={[styles.part, enters && [styles.enters, { animationDuration: `${movementTime(entranceMs)}, 1000ms` }]]}
      >
        {children}
      </View>
    </div>
  );
}

const centred: CSSProperties = { alignItems: 'center', display: 'flex', flexDirection: 'column' };

// Margins centre the parts, since what "justify-content" centres can't be scrolled to its top.
const above: CSSProperties = { marginTop: 'auto', maxHeight: '100%', minHeight: 120 };
const beside: CSSProperties = { marginBlock: 'auto', maxHeight: '100%', minHeight: 0 };

const styles = StyleSheet.create({
  slide: { alignItems: 'center', flex: 1, overflowX: 'hidden', overflowY: 'auto', paddingVertical: 12 },
  lowSlide: { alignItems: 'stretch', flexDirection: 'row', justifyContent: 'center' },
  textBelow: { marginBottom: 'auto', maxWidth: '100%' },
  textBeside: { flexShrink: 1, marginVertical: 'auto' },
  part: { flexShrink: 1, maxWidth: '100%' },
  enters: {
    animationFillMode: 'backwards',
    animationKeyframes: [{ from: { transform: 'translateX(100vw)' } }, { from: { opacity: 0 } }],
    animationTimingFunction: 'ease-in-out',
  },
  title: {
    ...typography('Heading', 1000),
    lineHeight: '1.2em',
    marginBottom: 12,
    maxWidth: WIDEST_TEXT,
    paddingTop: 32,
    textAlign: 'center',
  },
  description: { ...typography('Body', 200), maxWidth: WIDEST_TEXT, textAlign: 'center' },
});
