import { type ReactNode, use, useRef, useState } from 'react';
import { StyleSheet, View, type ViewInstance } from 'react-native';
import { growDownwards } from '@/components/list/grow_downwards';
import { useTextScale, useWindowDimensions } from '@/hooks/device';
import { OpenListContext } from '@/hooks/open_list';
import { useKept } from '@/hooks/use_store';
import { ShowMoreButton } from './ShowMoreButton';

const MOTION_MS = 300;

interface Props {
  /** What it is within its list, which keeps it open. */
  part: string;
  /** The height while collapsed, as a share of the window's height. */
  share: number;
  /** The Markdown text that the children draw. If it is short enough, its height isn't measured. */
  text: string;
  /** Whether the post has the background of a mention. */
  highlight?: boolean;
  children: ReactNode;
}

/** Shows only the beginning of its children if they are too high, and a button that expands them. */
export function Collapsible({ part, share, text, highlight, children }: Props) {
  const maxHeight = Math.round(useWindowDimensions().height * share + 54);
  const mayBeTall = mostHeightOf(text, useTextScale()) > maxHeight;
  return mayBeTall ? <Measured {...{ part, maxHeight, highlight, children }} /> : children;
}

type MeasuredProps = Pick<Props, 'part' | 'highlight' | 'children'> & { maxHeight: number };

function Measured({ part, maxHeight, highlight, children }: MeasuredProps) {
  const [height, setHeight] = useState<number>();
  const [open, setOpen] = useKept(use(OpenListContext).openedTexts, part);
  const clip = useShowMoreAnimatedStyle(height, maxHeight, { open });
  const gauge = useRef<ViewInstance>(null);
  const toggle = () => {
    // Expanding keeps the text's upper edge in place, so that one can read on.
    if (!open && gauge.current instanceof Element) growDownwards(gauge.current, MOTION_MS);
    setOpen(!open);
  };
  // One that comes back open has its button at once, or what one reads would move.
  const isTall = height === undefined ? open : height > maxHeight;
  return (
    <>
      <View style={clip}>
        <View ref={gauge} onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}>
          {children}
        </View>
      </View>
      {isTall && <ShowMoreButton highlight={highlight} onPress={toggle} showMore={!open} />}
    </>
  );
}

/**
 * Returns the style that cuts off the children. `height` is their full height, once it was measured. Before that, those that
 * come back open are drawn whole, or they would seem to open again.
 */
export const useShowMoreAnimatedStyle = (
  height: number | undefined,
  maxHeight: number,
  { open }: { open: boolean },
) => [styles.clip, open ? height !== undefined && { maxHeight: Math.ceil(height) } : { maxHeight }];

/** Finds images, tables, formulas and code, whose height can't be guessed from the source. */
const BLOCK = /!\[|\|.*\||\$.*\$|```|~~~/;

/** Returns a height that the text won't exceed, as if each line were a heading in a narrow column. */
function mostHeightOf(text: string, textScale: number) {
  if (text.length > 1000 || BLOCK.test(text)) return Number.POSITIVE_INFINITY;
  const lines = text.split('\n').reduce((sum, line) => sum + Math.ceil((line.length * textScale) / 20 || 1), 0);
  return lines * 44 * textScale;
}

const styles = StyleSheet.create({
  clip: { overflow: 'hidden', transitionDuration: `${MOTION_MS}ms`, transitionProperty: 'max-height' },
});
