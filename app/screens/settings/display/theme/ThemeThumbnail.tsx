/*
 * Draws a miniature of the app as an SVG, with the colours taken from a given theme. The channel
 * is painted first across the full 180 by 134 units, the sidebar then covers its left 80, and the
 * two frames go on top, so the order of the elements matters. All positions are fixed numbers in
 * the view box, and the picture scales as a whole.
 */
import type { Theme } from '@/constants/preferences';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  theme: Theme;
  borderColorBase: string;
  /** Drawn on top of `borderColorBase`. */
  borderColorMix: string;
}

const LINE = { height: 6, rx: 3 };
/**
 * The stroke is centred on the edge, one unit to each side: horizontally it covers -2 to 0 and 180
 * to 182. The frame thus surrounds the picture without hiding any of it and ends exactly at the
 * view box.
 */
const BORDER = { x: -1, y: -1, width: 182, height: 136, rx: 4, fill: 'none', strokeWidth: 2 };

/** A small picture of the app in the theme's colours. It fills the available width. */
export function ThemeThumbnail({ theme, borderColorBase, borderColorMix }: Props) {
  return (
    <svg aria-hidden="true" viewBox="-2 -2 184 138" width="100%">
      <Channel theme={theme} />
      <Sidebar theme={theme} />
      <rect {...BORDER} stroke={borderColorBase} />
      <rect {...BORDER} stroke={borderColorMix} />
    </svg>
  );
}

function Channel({ theme }: { theme: Theme }) {
  // Also outlines the input box: an 84 by 10 shape in this colour lies under an 82 by 8 one in the
  // background colour, which leaves a rim of one unit.
  const faint = changeOpacity(theme.centerChannelColor, 0.16);
  return (
    <>
      <rect width={180} height={134} fill={theme.centerChannelBg} />
      <rect x={80} y={50} width={100} height={1} fill={theme.newMessageSeparator} />
      <rect {...LINE} x={112} y={101} width={36} fill={theme.buttonBg} />
      <rect x={88} y={115} width={84} height={10} rx={5} fill={faint} />
      <rect x={89} y={116} width={82} height={8} rx={4} fill={theme.centerChannelBg} />
      {[8, 22, 36, 59, 73, 87].map((y) => (
        <rect key={y} {...LINE} x={88} y={y} width={84} fill={faint} />
      ))}
    </>
  );
}

function Sidebar({ theme }: { theme: Theme }) {
  // For read channels. The row at y 36 is missing from the lists below, because it is drawn as the
  // unread one. Each dot sits 3 units below the top of its line, which is the line's middle: 8 and
  // 11, 22 and 25.
  const dim = changeOpacity(theme.sidebarText, 0.48);
  return (
    <>
      <rect width={80} height={134} fill={theme.sidebarBg} />
      {[11, 25, 53, 67, 95, 109].map((y) => (
        <circle key={y} cx={11} cy={y} r={3} fill={dim} />
      ))}
      {[8, 22, 50, 64, 78, 92, 106, 120].map((y) => (
        <rect key={y} {...LINE} x={18} y={y} width={44} fill={dim} />
      ))}
      <circle cx={11} cy={39} r={3} fill={theme.onlineIndicator} />
      <circle cx={11} cy={81} r={3} fill={theme.awayIndicator} />
      <circle cx={11} cy={123} r={3} fill={theme.dndIndicator} />
      <circle cx={70} cy={39} r={3} fill={theme.sidebarUnreadText} />
      <rect {...LINE} x={18} y={36} width={44} fill={theme.sidebarUnreadText} />
    </>
  );
}
