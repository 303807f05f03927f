import type { SwipeRowHandle } from '@platform/react_native/SwipeRow';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { InteractionManager, type ViewInstance } from 'react-native';
import { storeMultiServerTutorial } from '@/actions/local/global';
import { measureBounds, UNMEASURED } from '@/components/tutorial/bounds';
import { TutorialHighlight } from '@/components/tutorial/TutorialHighlight';
import { TutorialSwipeLeft } from '@/components/tutorial/TutorialSwipeLeft';
import { useIsTablet, useWindowDimensions } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import type { Bounds } from '@/utils/theme/svg_path';
import { SwipeLeftHand } from './SwipeLeftHand';

interface Props {
  /** The element that stays bright while the rest of the window is dimmed. */
  box: RefObject<ViewInstance | null>;
  row: RefObject<SwipeRowHandle | null>;
}

const CARD_HEIGHT = 136;
const GAP = 12;

/** Opens a row to show that it can be swiped. It is shown until the user has dismissed it once. */
export function SwipeTutorial({ box, row }: Props) {
  const { formatMessage } = useIntl();
  const theme = useTheme();
  const isTablet = useIsTablet();
  const { height } = useWindowDimensions();
  const [itemBounds, setBounds] = useState(UNMEASURED);
  const isDismissed = useRef(false);

  // Measured earlier, the sheet would still be moving in.
  useEffect(() => InteractionManager.runAfterInteractions(() => measureBounds(box, setBounds)).cancel, [box]);

  const dismiss = () => {
    if (isDismissed.current) return;
    isDismissed.current = true;
    setBounds(UNMEASURED);
    row.current?.close();
    storeMultiServerTutorial();
  };
  const message = { id: t('server.tutorial.swipe'), defaultMessage: 'Swipe left on a server to see more actions' };
  return (
    <TutorialHighlight
      itemBounds={itemBounds}
      itemBorderRadius={8}
      onDismiss={dismiss}
      onShow={() => isDismissed.current || row.current?.open()}
    >
      <TutorialSwipeLeft
        drawing={<SwipeLeftHand fillColor={theme.centerChannelColor} />}
        message={formatMessage(message)}
        style={{ bottom: riseOver(itemBounds, height, { isTablet }), minHeight: CARD_HEIGHT }}
      />
    </TutorialHighlight>
  );
}

/** How far the card is above the middle of the window. If it would cover the row there, it is placed next to it. */
function riseOver({ startY, endY }: Bounds, windowHeight: number, { isTablet }: { isTablet: boolean }) {
  const middle = (windowHeight - CARD_HEIGHT) / 2;
  const top = middle - (isTablet ? 80 : 30);
  const above = startY - GAP - CARD_HEIGHT;
  const below = endY + GAP;
  if (top <= above || top >= below) return middle - top;
  return middle - (top - above < below - top ? above : below);
}
