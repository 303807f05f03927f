/** A picture of the icon font: the bar draws its character. */
export interface Glyph {
  /** The character itself. */
  glyph: string;
  size: number;
  color: string;
  fontFamily?: string;
}

export interface BarText {
  text?: string;
  color?: string;
  fontFamily?: string;
  fontSize?: number;
  fontWeight?: string;
}

export interface TopBarButton extends BarText {
  /** Comes back with the press. */
  id: string;
  icon?: Glyph;
  /** A registered screen name, drawn in place of icon and text. */
  component?: { name: string; passProps?: object };
  testID?: string;
  accessibilityLabel?: string;
  disabledColor?: string;
  enabled?: boolean;
  showAsAction?: string;
}

export interface TopBarOptions {
  visible?: boolean;
  /** 0 hides it too. */
  height?: number;
  background?: { color?: string };
  /** The screen begins under the bar instead of below it. */
  drawBehind?: boolean;
  title?: BarText;
  subtitle?: BarText;
  backButton?: {
    visible?: boolean;
    color?: string;
    testID?: string;
    /** If false, a press closes nothing and is reported as that of `BACK_BUTTON_ID`. */
    popStackOnPress?: boolean;
  };
  leftButtons?: readonly TopBarButton[];
  leftButtonColor?: string;
  rightButtons?: readonly TopBarButton[];
  rightButtonColor?: string;
}

/** How a screen comes or goes: not seen moving, faded over some milliseconds, or (without either) as the system does. */
export interface Move {
  enabled?: boolean;
  fade?: number;
}

export type Presentation = 'pageSheet' | 'formSheet' | 'overCurrentContext' | 'overFullScreen' | 'none';

export interface ScreenOptions {
  topBar?: TopBarOptions;
  statusBar?: { backgroundColor?: string };
  /** The screen's own colour. Sheets and overlays have none. */
  backgroundColor?: string;
  modalPresentationStyle?: Presentation;
  /** If false, the browser's swipe doesn't close the screen. */
  popGesture?: boolean;
  overlay?: {
    interceptTouchOutside?: boolean;
    /** It closes only when it is named, and holds the app until then. */
    needsAnswer?: boolean;
  };
  animations?: Partial<Record<'setRoot' | 'push' | 'pop' | 'showModal' | 'dismissModal', Move>>;
  /** The ways in which the device may be held. "portrait" alone locks it, where the browser can. */
  orientation?: readonly string[];
}

/** Lays options over others: records are merged, lists and values replaced, absent ones left alone. */
export const mergeOptions = (base: ScreenOptions, over: ScreenOptions): ScreenOptions => mergeRecords(base, over);

function mergeRecords(base: object, over: object) {
  const merged = { ...base } as Record<string, unknown>;
  for (const [name, value] of Object.entries(over)) {
    if (value === undefined) continue;
    const old = merged[name];
    merged[name] = isRecord(old) && isRecord(value) ? mergeRecords(old, value) : value;
  }
  return merged;
}

const isRecord = (value: unknown): value is object =>
  typeof value === 'object' && value !== null && !Array.isArray(value);
