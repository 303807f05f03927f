import { useIsInView } from '@platform/navigation/use_is_in_front';
import { useAppState } from './device';

/** Whether the user can see the component's screen: they are in the app, and no tab, screen or lock hides it. */
export function useIsWatched(): boolean {
  const isInView = useIsInView();
  return useAppState() === 'active' && isInView;
}
