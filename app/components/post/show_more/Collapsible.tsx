import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { growDownwards } from '@/components/list/grow_downwards';
import { useTextScale, useWindowDimensions } from '@/hooks/device';
import { ShowMoreButton } from './ShowMoreButton';

const MOTION_MS = 300;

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
  return mayBeTall ? <Measured {...{ maxHeight, highlight, children }} /> : children;
}

function Measured({ maxHeight, highlight, children }: Pick<Props, 'highlight' | 'children'> & { maxHeight: number }) {
  const [height, setHeight] = useState<number>();
  const [open, setOpen] = useState(false);
  const clip = useShowMoreAnimatedStyle(height, maxHeight, { open });
  const gauge = useRef<ViewInstance>(null);
  const toggle = () => {
    // Whoever opens it wants to read on. A busy device starts the motion late, hence the time to spare.
    if (!open && gauge.current instanceof Element) growDownwards(gauge.current, MOTION_MS * 5);
    setOpen(!open);
  };
  return (
    <>
      <View style={clip}>
        <View ref={gauge} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
          {children}
        </View>
      </View>
      {(height ?? 0) > maxHeight && <ShowMoreButton highlight={highlight} onPress={toggle} showMore={!open} />}
    </>
  );
}

/** The style of the box that cuts. `height` is the content's, once it is measured. */
const useShowMoreAnimatedStyle = (height: number | undefined, maxHeight: number, { open }: { open: boolean }) => [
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
  clip: { overflow: 'hidden', transitionDuration: `${MOTION_MS}ms`, transitionProperty: 'max-height' },
});
