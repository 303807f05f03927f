/*
 * Draws a man and a woman in two framed discs, with a speech bubble, a sheet of paper and two
 * arrows around them. The order of the elements decides what covers what: the woman's back hair
 * comes before her neck and face, and the hair over her forehead after them. Her head, arm and
 * what she holds stand outside her `FramedDisc` and are painted over it. The man's shirt, the
 * bubble's dots and the arrows follow the theme, while skin, hair and paper keep fixed colours.
 */
import type { Theme } from '@/constants/preferences';
import { FramedDisc } from './FramedDisc';
import { SpeechBubble } from './SpeechBubble';

/**
 * The skin colour also draws the mouth, because that lies on the beard, which has the colour of
 * the hair. The neck's darker shade is written out below, so it has to be adapted by hand when
 * `skin` changes.
 */
const MAN = { skin: '#ffbc1f', hair: '#6f370b' };
/**
 * `skin` colours the face and the forearm. Her eyes and mouth use a literal equal to `MAN.hair`,
 * so they follow neither constant.
 */
const WOMAN = { skin: '#a37200', hair: '#4a2407' };

/** Two people who send each other a message and a file. */
export const TeamCommunicationSvg = ({ theme }: { theme: Theme }) => (
  <svg aria-hidden width={253} height={208} viewBox="0 0 253 208" fill="none">
    <FramedDisc cx={80} cy={82} r={66} theme={theme}>
      <path d="M34 160c0-34 12-50 32-52h26c22 2 34 18 34 52z" fill={theme.centerChannelBg} />
      <path d="M70 92h20v18c0 8-20 8-20 0z" fill="#cc8f00" />
      <path d="M60 56c0-14 9-22 21-22s21 8 21 22v18c0 14-9 24-21 24s-21-10-21-24z" fill={MAN.skin} />
      <path d="M60 66c6 4 10 6 21 6s16-2 21-6v12c0 16-9 26-21 26s-21-10-21-26z" fill={MAN.hair} />
      <path d="M57 62c-4-20 6-34 24-34 16 0 28 10 24 32-4-6-6-10-7-15-12 3-24 2-32-2-1 8-4 14-9 19z" fill={MAN.hair} />
      <path d="M76 79c3 3 8 3 11 0" stroke={MAN.skin} strokeLinecap="round" strokeWidth={2} />
      <g fill={MAN.hair}>
        <circle cx={73} cy={60} r={2} />
        <circle cx={90} cy={60} r={2} />
      </g>
      <path d="M44 116h72a4 4 0 0 1 4 4v40H40v-40a4 4 0 0 1 4-4z" fill="#6c7389" />
      <circle cx={80} cy={134} r={4} fill="#484d5b" />
    </FramedDisc>
    <SpeechBubble x={104} y={12} width={62} dots={theme.centerChannelBg} isMirrored />

    <FramedDisc cx={190} cy={144} r={54} theme={theme}>
      <path d="M150 204c0-30 10-42 28-44h24c20 2 32 16 32 44z" fill="#82889c" />
      <path d="M180 156h20l-10 16z" fill={theme.centerChannelBg} />
    </FramedDisc>
    <g strokeLinecap="round">
      <path
        d="M170 126c-4-26 6-42 24-42 20 0 28 16 24 44 0 10 4 14 8 18-12 6-22 4-30-2h-12c-6 6-16 6-26 2 6-4 12-10 12-20z"
        fill={WOMAN.hair}
      />
      <path d="M184 138h16v18c0 8-16 8-16 0z" fill="#8b6200" />
      <path d="M176 114c0-10 7-16 17-16s17 6 17 16v12c0 12-8 20-17 20s-17-8-17-20z" fill={WOMAN.skin} />
      <path d="M173 118c8-3 14-9 17-18 5 9 12 14 22 16-1-16-8-24-20-24s-20 10-19 26z" fill={WOMAN.hair} />
      <path d="M182 122h4M198 122h4M189 134c2 2 6 2 8 0" stroke="#6f370b" strokeWidth={2} />
      <path d="M166 180l-14 12" stroke="#82889c" strokeWidth={14} />
      <path d="M150 191l-5-18" stroke={WOMAN.skin} strokeWidth={9} />
      <rect
        x={134}
        y={146}
        width={18}
        height={30}
        rx={3}
        transform="rotate(-12 143 161)"
        fill={theme.centerChannelColor}
      />
      <path d="M128 144l-5-5M136 138l-2-7M122 153l-7-2" stroke="#ffbc1f" strokeWidth={2.5} />
    </g>

    <path d="M66 152h24l12 12v32a4 4 0 0 1-4 4H66a4 4 0 0 1-4-4v-40a4 4 0 0 1 4-4z" fill="#e8e9ed" />
    <path d="M90 152l12 12H92a2 2 0 0 1-2-2z" fill="#babec9" />
    <path d="M69 172h26M69 180h26M69 188h16" stroke="#989dae" strokeLinecap="round" strokeWidth={2.5} />

    <g
      stroke={theme.centerChannelColor}
      strokeLinecap="round"
      strokeLinejoin="round"
      strokeOpacity={0.32}
      strokeWidth={3}
    >
      <path d="M178 26c20 4 34 18 38 42M208 61l8 8 7-9" />
      <path d="M134 200c-6 2-14 2-20 0M120 193l-8 6 7 7" />
    </g>
  </svg>
);
