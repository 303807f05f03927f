import { type ReactNode, type RefObject, useEffect, useRef, useState } from 'react';
import { ScrollView, type ScrollViewInstance, type ViewInstance } from 'react-native';
import { ROW_HEIGHT } from '@/components/channel/channel_item_styles';
import type { ChannelModel } from '@/database/models/channel';
import { useTextScale, useWindowDimensions } from '@/hooks/device';
import { HEADER_HEIGHT } from './CategoryHeader';
import { COLLAPSE_MS, SectionBody } from './SectionBody';
import type { Section } from './sections';

/** The visible rows are only determined again when the list has scrolled by this distance. */
const STEP = 8 * ROW_HEIGHT;

interface Props {
  /** What scrolls around the list, which is then as high as its content. */
  column?: RefObject<ViewInstance | null>;
  sections: readonly Section[];
  renderHeader: (section: Section) => ReactNode;
  renderRow: (channel: ChannelModel) => ReactNode;
  /** Shown below the sections. */
  children?: ReactNode;
}

/** A list of sections with channels. Only the visible rows are drawn. */
export function SectionList({ column, sections, renderHeader, renderRow, children }: Props) {
  const { height } = useWindowDimensions();
  const textScale = useTextScale();
  const rowHeight = ROW_HEIGHT * textScale;
  const list = useRef<ScrollViewInstance>(null);
  const offset = useOffset(list, column);
  const moving = useMovingSections(sections);

  let top = 0;
  return (
    <ScrollView
      ref={list}
      contentContainerStyle={{ flexGrow: 1 }}
      showsVerticalScrollIndicator={false}
      testID="channel_list.categories"
    >
      {sections.map((section) => {
        const isMoving = moving.has(section.id);
        const start = top + HEADER_HEIGHT * textScale;
        // While a section is collapsed or expanded, the rows below it may be visible already, or still.
        top = start + (section.isCollapsed || isMoving ? section.urgent : section.channels).length * rowHeight;
        const range = { from: offset - STEP - start, to: offset + height + STEP - start };
        return (
          <SectionBody
            key={section.id}
            section={section}
            header={renderHeader(section)}
            isMoving={isMoving}
            range={range}
            start={start}
            rowHeight={rowHeight}
            renderRow={renderRow}
          />
        );
      })}
      {children}
    </ScrollView>
  );
}

/** How far the list is scrolled, in steps. When something else begins to scroll it, the list keeps its place. */
function useOffset(list: RefObject<unknown>, column?: RefObject<unknown>): number {
  const [offset, setOffset] = useState(0);
  const place = useRef(0);
  useEffect(() => {
    const [rows, scroller] = [list.current, (column ?? list).current];
    if (!(rows instanceof Element && scroller instanceof Element)) return;
    const measure = () =>
      column ? scroller.getBoundingClientRect().top - rows.getBoundingClientRect().top : scroller.scrollTop;
    const follow = () => {
      place.current = measure();
      setOffset(Math.floor(place.current / STEP) * STEP);
    };
    if (place.current > 0) scroller.scrollTop += place.current - measure();
    else if (column) scroller.scrollTop = 0;
    scroller.addEventListener('scroll', follow, { passive: true });
    return () => scroller.removeEventListener('scroll', follow);
  }, [list, column]);
  return offset;
}

/** The ids of the sections that are being collapsed or expanded. */
function useMovingSections(sections: readonly Section[]): ReadonlySet<string> {
  const collapsed = sections.flatMap(({ id, isCollapsed }) => (isCollapsed ? id : [])).join(' ');
  const [settled, setSettled] = useState(collapsed);
  useEffect(() => {
    const timer = setTimeout(() => setSettled(collapsed), COLLAPSE_MS);
    return () => clearTimeout(timer);
  }, [collapsed]);
  const [now, before] = [collapsed.split(' '), settled.split(' ')];
  return new Set([...now.filter((id) => !before.includes(id)), ...before.filter((id) => !now.includes(id))]);
}
