import { Platform } from '@platform/react_native/platform';
import { type RefObject, useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { InteractionManager, type ViewInstance } from 'react-native';
import { storeProfileLongPressTutorial } from '@/actions/local/global';
import { useIsTablet } from '@/hooks/device';
import { t } from '@/i18n/messages';
import { measureBounds, UNMEASURED } from './bounds';
import { LongPressIllustration } from './LongPressIllustration';
import { TutorialHighlight } from './TutorialHighlight';
import { TutorialSwipeLeft } from './TutorialSwipeLeft';

const MESSAGE = { id: t('user.tutorial.long_press'), defaultMessage: "Long-press on an item to view a user's profile" };

/** Highlights a row and explains the long press. It is shown until the user has dismissed it once. */
export function LongPressTutorial({ row }: { row: RefObject<ViewInstance | null> }) {
  const { formatMessage } = useIntl();
  const isTablet = useIsTablet();
  const [itemBounds, setBounds] = useState(UNMEASURED);

  // Measured earlier, the screen would still be moving in.
  useEffect(() => InteractionManager.runAfterInteractions(() => measureBounds(row, setBounds)).cancel, [row]);

  const dismiss = () => {
    setBounds(UNMEASURED);
    storeProfileLongPressTutorial();
  };
  const rise = isTablet ? 84 : Platform.select({ ios: 74, default: 94 });
  return (
    <TutorialHighlight itemBounds={itemBounds} onDismiss={dismiss}>
      <TutorialSwipeLeft
        drawing={<LongPressIllustration />}
        message={formatMessage(MESSAGE)}
        style={{ bottom: rise }}
      />
    </TutorialHighlight>
  );
}
