import { useOwnScreen } from '@platform/navigation/use_is_in_front';
import { type ComponentType, useState } from 'react';
import { FloatingCallContainer } from './FloatingCallContainer';

/**
 * Shows the bars of calls between a screen and its top bar. A screen without one gets none, and neither does a sheet,
 * which is a small window on a tablet.
 */
export const withCallStrip = <Props extends object>(Component: ComponentType<Props>) =>
  function WithCallStrip(props: Props) {
    const readScreen = useOwnScreen();
    const [{ topBar, modalPresentationStyle } = {}] = useState(() => readScreen()?.options);
    return (
      <>
        {topBar?.visible && modalPresentationStyle !== 'formSheet' && <FloatingCallContainer />}
        <Component {...props} />
      </>
    );
  };
