import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useTextScale, useWindowDimensions } from '@/hooks/device';
import { ShowMoreButton } from './ShowMoreButton';

interface Props {
  /** How much of the window's height shows while it is collapsed: 0.5 for half. */
  share: number;
  /** The markdown that the children draw. One that can't come out so high is neither measured nor cut. */
  text: string;
  /** The post stands on the colour of a mention. */
  highlight?: boolean;
  children: ReactNode;
}

/** Cuts a formatted text off where it gets too high, above a button that opens it. */
export function Collapsible({ share, text, highlight, children }: Props) {
  const maxHeight = Math.round(useWindowDimensions().height * share + 54);
  const mayBeTall = mostHeightOf(text, useTextScale()) > maxHeight;
  const [height, setHeight] = useState<number>();
  const [open, setOpen] = useState(false);
  const clip = useShowMoreAnimatedStyle(height, maxHeight, open);
  return (
    <>
      <View style={mayBeTall ? clip : undefined}>
        <View>
          {/* Beside the children, not round them: they stay mounted when an edit makes the text long or short. */}
          {mayBeTall && (
            <View onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)} style={styles.gauge} />
          )}
          {children}
        </View>
      </View>
      {mayBeTall && (height ?? 0) > maxHeight && (
        <ShowMoreButton highlight={highlight} onPress={() => setOpen(!open)} showMore={!open} />
      )}
    </>
  );
}

/** The style of the box that cuts. `height` is the content's, once it is measured. */
const useShowMoreAnimatedStyle = (height: number | undefined, maxHeight: number, open: boolean) => [
  styles.clip,
  { maxHeight: open && height ? Math.ceil(height) : maxHeight },
];

/** Pictures, tables, formulas and code: their source says little about their height. */
const BLOCK = /!\[|\|.*\||\$.*\$|```|~~~/;

/** A generous guess: every line as high as a heading, in a narrow column. */
function mostHeightOf(text: string, textScale: number) {
  if (text.length > 1000 || BLOCK.test(text)) return Number.POSITIVE_INFINITY;
  const lines = text.split('\n').reduce((sum, line) => sum + Math.ceil((line.length * textScale) / 20 || 1), 0);
  return lines * 44 * textScale;
}

const styles = StyleSheet.create({
  clip: { overflow: 'hidden', transitionDuration: '300ms', transitionProperty: 'max-height' },
  gauge: { bottom: 0, left: 0, pointerEvents: 'none', position: 'absolute', top: 0, width: 1 },
});
