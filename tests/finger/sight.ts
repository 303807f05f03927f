export interface Target {
  /** Its test id, and its label or text. */
  name: string;
  x: number;
  y: number;
  isField: boolean;
}

/** What a finger can press. Some of it is hidden from assistive tools, which have the same beside it. */
export const PRESSABLE =
  '[tabindex="0"], [tabindex="-1"][aria-hidden=true], [role=button], [role=link], a, button, input, textarea';

export interface Sight {
  /** The name of the screen or sheet on top. "" while an alert asks something, or the first screen is still to come. */
  screen: string;
  /** What a finger can reach. */
  targets: Target[];
  /** The spinners that can be seen, each by the test id of the element around it. */
  spinners: string[];
  /** Neither a word nor a picture shows. */
  isBlank: boolean;
  /** The first words of the screen, sheet or alert that lies over the first screen. Undefined on the first screen. */
  cover?: string;
  /** What lies on top is an alert or an overlay, which may want a tap before anybody goes back. */
  isAsking: boolean;
  hasBrokenPost: boolean;
  /** What the first screen lacks. While screens move, it may lack something for a moment. */
  missing?: string;
}

/** Runs in the page, and so uses nothing from outside itself. */
export async function look(pressable: string): Promise<Sight> {
  const alert = document.querySelector<HTMLElement>('dialog:modal');
  const isShown = (element: Element) =>
    !element.closest('[inert]') && element.checkVisibility({ opacityProperty: true, visibilityProperty: true });
  const all = (selector: string) => [...(alert ?? document).querySelectorAll<HTMLElement>(selector)].filter(isShown);
  const words = (element: HTMLElement) => element.textContent.replaceAll(/\s+/g, ' ').trim().slice(0, 40);
  /** Where the keyboard begins, or the window ends. */
  const end = window.visualViewport?.height ?? innerHeight;

  function reach(element: HTMLElement): Target[] {
    const { left, top, width, height } = element.getBoundingClientRect();
    const [x, y] = [left + width / 2, top + height / 2];
    if (y > end || !element.contains(document.elementFromPoint(x, y))) return [];
    // The label of a message has only its author and time.
    const label = element.matches('[role=article]') ? null : element.ariaLabel;
    const name = [element.dataset.testid, label ?? words(element)].join(' ').trim();
    return [{ name, x, y, isField: element.matches('textarea, input:not([type=checkbox], [type=radio])') }];
  }

  /** Whether an element can be seen. Unlike its rectangle, an observer knows of the lists that clip it. */
  const isInSight = (element: Element) =>
    new Promise<boolean>((resolve) => {
      const observer = new IntersectionObserver(([entry]) => {
        observer.disconnect();
        resolve(Boolean(entry?.intersectionRect.height));
      });
      observer.observe(element);
    });

  function findMissing() {
    const bar = all('[data-testid=tab_bar]')[0];
    if (!bar?.parentElement) return undefined;
    // Only a keyboard may hide the tabs, and what they show reaches down to it then.
    const isHidden = bar.getBoundingClientRect().top > end - 1;
    const hasGap = bar.parentElement.getBoundingClientRect().bottom < end - 1;
    if (isHidden && (hasGap || end === innerHeight)) return 'The tabs are out of sight, or have left an empty strip';
    const pane = all('[role=navigation]').find((list) => list !== bar)?.nextElementSibling;
    return pane instanceof HTMLElement && !words(pane) ? 'Nothing beside the list' : undefined;
  }

  const turning = all('[role=progressbar]:not([aria-valuenow])');
  const inSight = await Promise.all(turning.map(isInSight));
  const front = all('[role=main]').at(-1); // a phone's channel is one, too
  const pushed = front === document.querySelector('[role=main]') ? undefined : front;
  const cover = alert ?? all('[aria-modal=true]').at(-1) ?? pushed;
  return {
    screen: all('[role=main], [role=dialog]').at(-1)?.dataset.testid ?? '',
    targets: all(pressable).flatMap(reach),
    spinners: turning
      .filter((_, at) => inSight[at])
      .map((spinner) => spinner.parentElement?.closest<HTMLElement>('[data-testid]')?.dataset.testid ?? 'a screen'),
    isBlank: !all('img, video').length && !all('body [dir]').some(words) && !alert,
    cover: cover && words(cover),
    isAsking: Boolean(alert) || cover?.hasAttribute('tabindex') === false,
    hasBrokenPost: all('[data-testid="post.render_error"]').length > 0,
    missing: findMissing(),
  };
}
