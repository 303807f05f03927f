/*
 * Draws a phone with round badges around it, in layers: body, screen, shadows, then badges. All
 * shadows are painted before the first badge, so none of them can darken a badge. One table
 * supplies position, radius and drawing for both passes, and its `y` values serve as keys, so they
 * must differ. It refers to the logo functions while the module loads, which works because
 * function declarations are hoisted; arrow functions in constants further down would not be ready
 * yet.
 */
import { useId } from 'react';
import type { Theme } from '@/constants/preferences';

/**
 * Is both the visible body and the clip for the shadows, which therefore fall only on the phone.
 * The badge at 200, 120 with radius 32 has a shadow of radius 33 from x 167 on, of which only the
 * part up to the body's edge at 180 shows.
 */
const BODY = { x: 72, y: 10, width: 108, height: 212, rx: 16 };
/** Sorted by size, so that larger ones are drawn above smaller ones. */
const BADGES = [
  { x: 60, y: 154, r: 15, Logo: Gem },
  { x: 182, y: 196, r: 18, Logo: Butler },
  { x: 186, y: 42, r: 25, Logo: Camera },
  { x: 50, y: 74, r: 28, Logo: Fox },
  { x: 200, y: 120, r: 32, Logo: Cat },
];

/** A chat surrounded by other tools. */
export function IntegrationsSvg({ theme }: { theme: Theme }) {
  const id = useId();
  return (
    <svg aria-hidden width={246} height={235} viewBox="0 0 246 235" fill="none">
      <path d="M180 70h2v20h-2zM70 60h2v12h-2zM70 78h2v20h-2z" fill="#505667" />
      <rect {...BODY} fill="#484d5b" />
      <Screen theme={theme} />
      <clipPath id={id}>
        <rect {...BODY} />
      </clipPath>
      <g clipPath={`url(#${id})`} fill="#000" fillOpacity={0.2}>
        {BADGES.map(({ x, y, r }) => (
          <circle key={y} cx={x} cy={y + 4} r={r + 1} />
        ))}
      </g>
      {BADGES.map(({ x, y, r, Logo }) => (
        <g key={y} transform={`translate(${x} ${y})`}>
          <circle r={r} fill="#fff" stroke="#3f4350" strokeOpacity={0.16} />
          <g transform={`scale(${r / 32})`}>
            <Logo />
          </g>
        </g>
      ))}
    </svg>
  );
}

/**
 * Leaves a frame of 6 on each side of the body, and its corner radius is smaller by the same
 * amount, 16 - 6 = 10, so the corners run parallel. The header is a path because only its upper
 * corners are round. The rows are 48 apart and vary by index: the first lines are 26, 30 and 34
 * long, the last ones 36, 30 and 24.
 */
const Screen = ({ theme }: { theme: Theme }) => (
  <>
    <rect x={78} y={16} width={96} height={200} rx={10} fill={theme.centerChannelBg} />
    <path d="M88 16h76a10 10 0 0 1 10 10v26H78V26a10 10 0 0 1 10-10z" fill={theme.sidebarBg} />
    <g fill={theme.sidebarText} fillOpacity={0.4}>
      <rect x={88} y={34} width={34} height={6} rx={3} />
      <rect x={132} y={33} width={8} height={8} rx={2} />
      <rect x={144} y={33} width={8} height={8} rx={2} />
    </g>
    <g
      fill={theme.centerChannelColor}
      fillOpacity={0.24}
      stroke={theme.centerChannelColor}
      strokeLinecap="round"
      strokeOpacity={0.24}
    >
      {[70, 118, 166].map((y, row) => (
        <g key={y}>
          <circle cx={94} cy={y} r={6} strokeWidth={0} />
          <path
            d={`M108 ${y - 3}h${26 + row * 4}M108 ${y + 6}h54M108 ${y + 14}h48M108 ${y + 22}h${36 - row * 6}`}
            strokeWidth={4}
          />
        </g>
      ))}
    </g>
    <path d="M116 20h20M112 210h28" stroke="#8d93a5" strokeLinecap="round" strokeWidth={2.5} />
  </>
);

// Each logo fits into a circle with radius 32 around the origin.

function Cat() {
  // The colours are fixed, as the badge behind is white in each theme. With a badge radius of 32
  // the scale is 1, so this one appears at the size drawn here.
  return (
    <>
      <path
        d="M-17-17l10 5c4-2 10-2 14 0l10-5c2 5 2 9 1 13 2 3 3 6 3 9 0 9-9 14-21 14S-21 14-21 5c0-3 1-6 3-9-1-4-1-8 1-13z"
        fill="#161614"
      />
      <path d="M-3 9h6l-3 3z" fill="#fff" />
      <g fill="#fff">
        <ellipse cx={-8} cy={3} rx={2.5} ry={3.5} />
        <ellipse cx={8} cy={3} rx={2.5} ry={3.5} />
      </g>
    </>
  );
}

/**
 * Is symmetrical about x 0, so a change on one side needs its mirror image on the other. The
 * middle tone covers the lower part of the ears, and the lightest lies on top of it.
 */
function Fox() {
  return (
    <>
      <path d="M-19-17-5-8-19 6zM19-17 5-8 19 6z" fill="#e24329" />
      <path d="M-19 2-8-9H8L19 2 0 20z" fill="#fc6d26" />
      <path d="M-19 2-5 5 0 20zM19 2 5 5 0 20z" fill="#fca326" />
      <path d="M-3 16h6l-3 4zM-7-1h3v3h-3zM4-1h3v3H4z" fill="#6f370b" />
    </>
  );
}

/**
 * A light square on its tip, of which two opposite quarters are painted over in a darker tone. At
 * a badge radius of 15 its half width of 18 shrinks to 18 × 15 / 32, about 8.4.
 */
function Gem() {
  return (
    <>
      <path d="M0-18 18 0 0 18-18 0z" fill="#2684ff" />
      <path d="M0-18 18 0H0zM0 18-18 0H0z" fill="#0052cc" />
    </>
  );
}

/**
 * Goes from the body up: the bow tie lies on the shirt, the face covers the collar's top, and the
 * hair covers the face. The ellipse has no `cx`, which means 0.
 */
function Butler() {
  return (
    <>
      <path d="M-18 24c0-10 6-14 18-14s18 4 18 14C8 31-8 31-18 24z" fill="#335061" />
      <path d="M-6 10H6L0 20z" fill="#fff" />
      <path d="M0 13l-7-4v8zM0 13l7-4v8z" fill="#d33833" />
      <ellipse cy={-5} rx={12} ry={14} fill="#f0d6b7" />
      <path d="M-13-6C-15-24 15-24 13-6 10-10 9-13 4-14c-7 1-14 2-17 8z" fill="#6d6b6d" />
      <path d="M-6-4h3M3-4h3M-4 4c2 2 6 2 8 0" stroke="#231f20" strokeLinecap="round" strokeWidth={2} />
    </>
  );
}

/**
 * The disc of 26 leaves a white ring inside the badge. Scaled by 25 / 32 it has a radius of about
 * 20.3.
 */
function Camera() {
  return (
    <>
      <circle r={26} fill="#4a8cff" />
      <path d="M-15-9H2a4 4 0 0 1 4 4V9h-17a4 4 0 0 1-4-4zM8-3l8-6V9L8 3z" fill="#fff" />
    </>
  );
}
