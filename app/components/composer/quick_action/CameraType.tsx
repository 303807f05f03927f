/*
 * Opens a bottom sheet with two choices, photo or video, and passes the chosen media type to the
 * caller. The sheet closes first and `onChoice` runs after that. Closing the sheet without a
 * choice calls nothing.
 */
import type { CameraOptions } from '@platform/media/pickers';
import { type IntlShape, useIntl } from 'react-intl';
import { BottomSheetContent } from '@/components/sheet/BottomSheetContent';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { TITLE_HEIGHT } from '@/constants/bottom_sheet';
import type { Theme } from '@/constants/preferences';
import { useIsTablet } from '@/hooks/device';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import { bottomSheetSnapPoint } from '@/utils/device';

/** Is called when the sheet has closed. */
type OnChoice = (options: CameraOptions) => void;

/**
 * Used twice: as the title of the sheet and, on a phone, as the heading in its content.
 */
const TITLE = { id: t('mobile.camera_type.title'), defaultMessage: 'Camera options' };
const PHOTO = { id: t('camera_type.photo.option'), defaultMessage: 'Capture Photo' };
const VIDEO = { id: t('camera_type.video.option'), defaultMessage: 'Record Video' };

/** Asks whether to take a photo or a video. */
export const openCameraOptions = (intl: IntlShape, theme: Theme, onChoice: OnChoice) =>
  bottomSheet({
    title: intl.formatMessage(TITLE),
    closeButtonId: 'camera-close-id',
    theme,
    snapPoints: [1, bottomSheetSnapPoint(2, ITEM_HEIGHT) + TITLE_HEIGHT],
    renderContent: () => <CameraType onChoice={onChoice} />,
  });

/**
 * The sheet's height is calculated for two items, so another choice here needs a higher count in
 * `openCameraOptions`.
 */
function CameraType({ onChoice }: { onChoice: OnChoice }) {
  const { formatMessage } = useIntl();
  const choose = usePreventDoubleTap(async (mediaType: CameraOptions['mediaType']) => {
    // Without the wait, the camera would be started while the sheet is still on the screen. If
    // closing fails, `onChoice` isn't called.
    await dismissBottomSheet();
    onChoice({ mediaType });
  });
  return (
    <BottomSheetContent title={formatMessage(TITLE)} showTitle={!useIsTablet()} showButton={false} testID="camera_type">
      <SlideUpPanelItem
        leftIcon="camera-outline"
        onPress={() => choose('photo')}
        text={formatMessage(PHOTO)}
        testID="camera_type.photo"
      />
      <SlideUpPanelItem
        leftIcon="video-outline"
        onPress={() => choose('video')}
        text={formatMessage(VIDEO)}
        testID="camera_type.video"
      />
    </BottomSheetContent>
  );
}
