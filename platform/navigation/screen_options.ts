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
  /** "buttonPressed" reports it as `buttonId`. */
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
  /** 0 hides the bar, like `visible: false`. */
  height?: number;
  background?: { color?: string };
  /** The bar lies over the screen's content instead of above it. */
  drawBehind?: boolean;
  title?: BarText;
  subtitle?: BarText;
  backButton?: {
    visible?: boolean;
    color?: string;
    testID?: string;
  };
  leftButtons?: readonly TopBarButton[];
  leftButtonColor?: string;
  rightButtons?: readonly TopBarButton[];
  rightButtonColor?: string;
}

/**
 * How a screen comes or goes: at once if `enabled` is false, by fading for `fade` milliseconds, or else as the system
 * does.
 */
export interface Move {
  enabled?: boolean;
  fade?: number;
}

export type Presentation = 'pageSheet' | 'formSheet' | 'overCurrentContext' | 'overFullScreen' | 'none';

/** How the browser draws its own parts of the page. Alerts are dark or light like them. */
export interface BrowserLook {
  /** For scrollbars and the fields for dates. */
  colorScheme: 'dark' | 'light';
  /** For the ring around a focused field. */
  focusColor: string;
}

export interface ScreenOptions {
  topBar?: TopBarOptions;
  statusBar?: { backgroundColor?: string };
  /** A screen without a look of its own keeps that of the screen below. */
  browserLook?: BrowserLook;
  /** The screen's own colour. Sheets and overlays have none. */
  backgroundColor?: string;
  modalPresentationStyle?: Presentation;
  /** For a sheet that leaves only the edges of the screen below in sight, so that nobody can read what comes there. */
  hidesContent?: boolean;
  /** If false, the browser's swipe doesn't close the screen. */
  popGesture?: boolean;
  overlay?: {
    interceptTouchOutside?: boolean;
    /** Only `dismissOverlay` closes it, and until then the app is held: going back does nothing. */
    needsAnswer?: boolean;
  };
  animations?: Partial<Record<'setRoot' | 'push' | 'pop' | 'showModal' | 'dismissModal', Move>>;
  /**
   * How the device may be held: "portrait", "landscape". If "portrait" is the only one, the screen doesn't turn, where
   * the browser can prevent that.
   */
  orientation?: readonly string[];
}

/** False for a sheet, through which the screen below is seen. */
export const fillsWindow = ({ options }: { options: ScreenOptions }): boolean =>
  !['overCurrentContext', 'overFullScreen', 'formSheet'].includes(options.modalPresentationStyle ?? 'none');

/** Lays `over` over `base`: records are merged, lists and values replaced, and undefined options left alone. */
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
