import { prefersReducedMotion } from '@platform/device/reduced_motion';
import type { ComponentType, CSSProperties, ReactNode } from 'react';
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { FormattedText } from '@/components/formatted/FormattedText';
import type { Theme } from '@/constants/preferences';
import { useWindowDimensions } from '@/hooks/device';
import { useTheme } from '@/theme/theme_context';
import { largeTitle, typography } from '@/theme/typography';
import type { CatalogueText } from '@/utils/server/client_error';
import { changeOpacity } from '@/utils/theme/color';
import { drifts } from './pager_motion';
import { SLIDES } from './slides';

interface Props {
  Picture: ComponentType<{ theme: Theme }>;
  title: CatalogueText;
  description: CatalogueText;
  index: number;
  width: number;
}

const LOW = 500; // the height of a phone in landscape

export function SlideItem({ Picture, title, description, index, width }: Props) {
  const theme = useTheme();
  const isLow = useWindowDimensions().height < LOW;
  const isFirst = index === 0;
  const sides = index === SLIDES.length - 1 && styles.narrow;
  return (
    <View style={[styles.slide, isLow && styles.lowSlide, { width }]}>
      <Moving index={index} windows={2} entranceMs={600}>
        <Picture theme={theme} />
      </Moving>
      <View>
        <Moving index={index} windows={0.6} entranceMs={800}>
          <FormattedText
            {...title}
            role="heading"
            style={[styles.title, isFirst && styles.firstTitle, sides, { color: theme.centerChannelColor }]}
          />
        </Moving>
        <Moving index={index} windows={0.2} entranceMs={1000}>
          <FormattedText
            {...description}
            style={[styles.description, sides, { color: changeOpacity(theme.centerChannelColor, 0.64) }]}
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
  children: ReactNode;
}

function Moving({ index, windows, entranceMs, children }: MovingProps) {
  const [isCalm] = useState(prefersReducedMotion);
  const enters = index === 0 && !isCalm;
  return (
    <div style={{ ...centred, ...drifts(index, windows) }}>
      <View style={[styles.part, enters && [styles.enters, { animationDuration: `${entranceMs}ms, 1000ms` }]]}>
        {children}
      </View>
    </div>
  );
}

/** If there isn't enough room, only the picture shrinks. */
const centred: CSSProperties = {
  alignItems: 'center',
  display: 'flex',
  flexDirection: 'column',
  maxHeight: '100%',
  minHeight: 0,
};

const styles = StyleSheet.create({
  slide: { alignItems: 'center', flex: 1, justifyContent: 'center', overflow: 'hidden', paddingVertical: 12 },
  lowSlide: { flexDirection: 'row' },
  part: { flexShrink: 1 },
  enters: {
    animationFillMode: 'backwards',
    animationKeyframes: [{ from: { transform: 'translateX(100vw)' } }, { from: { opacity: 0 } }],
    animationTimingFunction: 'ease-in-out',
  },
  title: {
    ...largeTitle,
    marginBottom: 12,
    maxWidth: 520,
    paddingHorizontal: 20,
    paddingTop: 32,
    textAlign: 'center',
  },
  firstTitle: { ...typography('Heading', 1200), letterSpacing: -1, paddingTop: 48 },
  description: { ...typography('Body', 200), maxWidth: 520, paddingHorizontal: 20, textAlign: 'center' },
  narrow: { paddingHorizontal: 50 },
});
