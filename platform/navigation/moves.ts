import { prefersReducedMotion } from '@platform/device/reduced_motion';
import { InteractionManager } from '@platform/react_native/interaction_manager';
import { type RefObject, useLayoutEffect } from 'react';
import { navigationView, type OpenScreen } from './navigation';
import type { Move, ScreenOptions } from './screen_options';
import { areScreensUnseen } from './whole_view';

const MOVE_MS = 260;
const STILL = { transform: 'none', opacity: 1 };
const AWAY = {
  fade: { opacity: 0 },
  side: { transform: 'translateX(100%)' },
  below: { transform: 'translateY(100%)' },
};

interface Way {
  /** Where a screen comes from and goes to, unless `move` asks for something else. */
  direction: keyof typeof AWAY;
  move?: Move;
}

/** How a screen comes or goes. While the first screen of a stack leaves, the others move as it does, by its options. */
export function wayOf(
  screen: OpenScreen,
  stack: { first: OpenScreen; isRoot: boolean; isCard: boolean; options: ScreenOptions },
): Way {
  const leaves = screen.phase === 'leaving';
  const { animations = {} } = stack.options;
  if (stack.isRoot && screen === stack.first) return { direction: 'fade', move: animations.setRoot };
  const alone = screen !== stack.first && stack.first.phase !== 'leaving';
  if (alone) return { direction: stack.isCard ? 'fade' : 'side', move: leaves ? animations.pop : animations.push };
  return {
    direction: stack.isCard ? 'fade' : 'below',
    move: leaves ? stack.first.options.animations?.dismissModal : animations.showModal,
  };
}

/**
 * Animates a screen that comes or goes, without the page's own thread, and calls `navigationView.settled` at the end.
 */
export function useMove(element: RefObject<HTMLElement | null>, { key, phase, animated }: OpenScreen, way: Way) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a move that runs isn't begun anew for other options.
  useLayoutEffect(() => {
    if (phase !== 'entering' && phase !== 'leaving') return;
    const settle = () => navigationView.settled(key);
    const end = animated && !areScreensUnseen() ? endOf(way) : undefined;
    if (!end || !element.current) return settle();
    const animation = element.current.animate(phase === 'leaving' ? [STILL, end.away] : [end.away, STILL], {
      duration: end.duration,
      easing: 'cubic-bezier(0.2, 0.8, 0.2, 1)',
      fill: phase === 'leaving' ? 'forwards' : 'none',
    });
    animation.onfinish = settle;
    // Work given to `runAfterInteractions` waits until the screen rests.
    const interaction = InteractionManager.createInteractionHandle();
    return () => {
      animation.cancel();
      InteractionManager.clearInteractionHandle(interaction);
    };
  }, [phase]);
}

function endOf({ direction, move: { enabled = true, fade } = {} }: Way) {
  if (!enabled || fade === 0) return undefined;
  if (fade) return { away: AWAY.fade, duration: fade };
  const calm = prefersReducedMotion();
  return { away: AWAY[calm ? 'fade' : direction], duration: MOVE_MS };
}
