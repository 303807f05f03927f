import { movementMs } from '@platform/device/reduced_motion';
import { type CSSProperties, type ReactNode, useLayoutEffect, useRef } from 'react';
import type { ChannelModel } from '@/database/models/channel';
import type { Section } from './sections';

export const COLLAPSE_MS = 300;
const ROWS_MS = 200;

interface Props {
  section: Section;
  header: ReactNode;
  /** Whether the section is being collapsed or expanded. */
  isMoving: boolean;
  /** The visible part of the list, in points from the top of the section's first row. */
  range: { from: number; to: number };
  /** How far below the top of the list the first row lies, in points. */
  start: number;
  rowHeight: number;
  renderRow: (channel: ChannelModel) => ReactNode;
}

/** The same in rows. */
interface Places {
  from: number;
  to: number;
}

interface Placed {
  channel: ChannelModel;
  at: number;
  isLeaving?: boolean;
}

export function SectionBody({ section, header, isMoving, range, start, rowHeight, renderRow }: Props) {
  const { channels, urgent, isCollapsed } = section;
  const rows = isCollapsed ? urgent : channels;
  const places = { from: range.from / rowHeight, to: range.to / rowHeight };
  const drawn = isMoving && isCollapsed ? closingRows(section, places) : rowsInView(rows, places);
  const height = rows.length * rowHeight;
  const body = useMovingHeight(height, isMoving && (urgent.length ? ROWS_MS : COLLAPSE_MS));
  return (
    <div style={COLUMN}>
      {header}
      <div ref={body} style={{ ...BODY, height }}>
        {drawn.map(({ channel, at, isLeaving }) => (
          <div
            key={channel.id}
            data-top={start + at * rowHeight}
            inert={isLeaving}
            style={{
              ...ROW,
              ...(isMoving && MOVING),
              opacity: isLeaving ? 0 : 1,
              transform: `translateY(${at * rowHeight}px)`,
            }}
          >
            {renderRow(channel)}
          </div>
        ))}
      </div>
    </div>
  );
}

function rowsInView(rows: readonly ChannelModel[], { from, to }: Places): Placed[] {
  const first = Math.max(0, Math.floor(from));
  const end = Math.max(first, Math.ceil(to));
  return rows.slice(first, end).map((channel, at) => ({ channel, at: first + at }));
}

/**
 * While a section is collapsed, the rows that disappear fade out in their places. The rows keep their order in the
 * page, because moving an element there would end its CSS transition.
 */
function closingRows({ channels, urgent }: Section, places: Places): Placed[] {
  const leaving = rowsInView(channels, places).filter(({ channel }) => !urgent.includes(channel));
  return [...rowsInView(urgent, places), ...leaving.map((row) => ({ ...row, isLeaving: true }))]
    .map((row) => ({ row, order: channels.indexOf(row.channel) }))
    .sort((one, other) => one.order - other.order)
    .map(({ row }) => row);
}

/** Animates the section's height when it is collapsed or expanded. Heights beyond the window's are treated as equal. */
function useMovingHeight(height: number, duration: number | false) {
  const body = useRef<HTMLDivElement>(null);
  const last = useRef(height);
  useLayoutEffect(() => {
    const before = last.current;
    last.current = height;
    if (!duration || before === height) return; // asks for the window's height only now: that costs a layout
    const [from, to] = [before, height].map((value) => `${Math.min(value, window.innerHeight)}px`);
    if (from === to) return;
    body.current?.animate({ height: [from, to] }, { duration: movementMs(duration), easing: 'ease-in-out' });
  }, [height, duration]);
  return body;
}

/** A flex container, so that the buttons in it take its whole width. */
const COLUMN: CSSProperties = { display: 'flex', flexDirection: 'column' };
const BODY: CSSProperties = { overflow: 'hidden', position: 'relative' };
/** Otherwise the browser might scroll the list along with a row that moves. */
const ROW: CSSProperties = { ...COLUMN, left: 0, overflowAnchor: 'none', position: 'absolute', right: 0, top: 0 };
const MOVING: CSSProperties = { transition: `transform ${ROWS_MS}ms, opacity ${ROWS_MS}ms` };
