/** A click that got through to an element. Names are those of `Target`, and "" where nothing can be pressed. */
export interface Click {
  /** What it pressed. */
  pressed: string;
  isField: boolean;
  isSwitch: boolean;
  /** Whether it pressed the same as the click before. */
  isRepeated: boolean;
  /** What lay under the finger when that came down. */
  touched: string;
  isMeant: boolean;
}

interface Clicks {
  /** Gives the clicks since the last call. With `hold`, those until the next call do nothing. */
  take(options?: { hold: boolean }): Click[];
}

declare global {
  var clicks: Clicks;
}

/** Runs in the page before the app, and so uses nothing from outside itself. */
export function watchClicks(selector: string) {
  let seen: Click[] = [];
  let areHeld = false;
  let touched: Element | null | undefined;
  let last: Element | null | undefined;

  const pressable = (element: Element | null) => element?.closest(selector);
  const nameOf = (element?: Element | null) =>
    element instanceof HTMLElement
      ? [element.dataset.testid, element.ariaLabel ?? element.textContent.replaceAll(/\s+/g, ' ').slice(0, 40)]
          .join(' ')
          .trim()
      : '';

  function note(element: Element) {
    const pressed = pressable(element);
    const isReplaced = last?.isConnected === false && nameOf(last) === nameOf(pressed);
    seen.push({
      pressed: nameOf(pressed),
      isField: pressed?.matches('textarea, input:not([type=checkbox], [type=radio])') ?? false,
      isSwitch: pressed?.matches('[aria-checked], [type=checkbox]') ?? false,
      isRepeated: pressed === last || isReplaced,
      touched: nameOf(touched),
      isMeant: pressed === touched,
    });
    last = pressed;
  }

  function follow(click: MouseEvent) {
    const { target } = click;
    if (!(target instanceof Element)) return;
    // The app may still stop it on its way down.
    const arrive = (event: Event) => {
      if (event !== click) return;
      note(target);
      if (areHeld) stop(event);
    };
    target.addEventListener('click', arrive, { capture: true, once: true });
  }

  function stop(event: Event) {
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  addEventListener('click', follow, { capture: true });
  addEventListener('mousedown', (event) => areHeld && stop(event), { capture: true });
  addEventListener(
    'touchstart',
    ({ changedTouches: [touch] }) => {
      touched = touch && pressable(document.elementFromPoint(touch.clientX, touch.clientY));
    },
    { capture: true, passive: true },
  );
  globalThis.clicks = {
    take({ hold } = { hold: false }) {
      const taken = seen;
      seen = [];
      areHeld = hold;
      return taken;
    },
  };
}
