import { fillsWindow } from '@platform/navigation/screen_options';
import { useOwnScreen } from '@platform/navigation/use_is_in_front';
import { type ComponentType, useState } from 'react';
import { FloatingCallContainer } from './FloatingCallContainer';

/** Shows the bars of calls between a screen and its top bar, if it has one and is no sheet. */
export const withCallStrip = <Props extends object>(Component: ComponentType<Props>) =>
  function WithCallStrip(props: Props) {
    const readScreen = useOwnScreen();
    const [screen] = useState(readScreen);
    return (
      <>
        {screen?.options.topBar?.visible && fillsWindow(screen) && <FloatingCallContainer />}
        <Component {...props} />
      </>
    );
  };
