/*
 * Offers the ways to change the profile picture. A press on the camera button opens a bottom sheet
 * with a row for each way, and each choice ends in a `ProfilePictureChange` handed to `onChange`.
 * Nothing is uploaded or stored here: the caller decides what becomes of the change.
 */
import { useIntl } from 'react-intl';
import { Pressable } from 'react-native';
import { FilePickerUtil } from '@/actions/local/file_picker';
import { dimsOnPress } from '@/components/press_feedback';
import { SheetTitle } from '@/components/sheet/SheetTitle';
import { ITEM_HEIGHT, SlideUpPanelItem } from '@/components/sheet/SlideUpPanelItem';
import { TouchMargin } from '@/components/TouchMargin';
import { TITLE_HEIGHT } from '@/constants/bottom_sheet';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { bottomSheet, dismissBottomSheet } from '@/navigation/navigation';
import type { ProfilePictureChange } from '@/screens/edit_profile/save_profile';
import { GlimmarkIcon } from '@/theme/GlimmarkIcon';
import { makeStyleSheetFromTheme } from '@/theme/style_sheet';
import { useTheme } from '@/theme/theme_context';
import { bottomSheetSnapPoint } from '@/utils/device';
import type { ExtractedFileInfo } from '@/utils/file/file';
import { changeOpacity } from '@/utils/theme/color';

interface Props {
  /**
   * Decides whether the sheet has the row for removing the picture.
   */
  canRemove: boolean;
  onChange: (change: ProfilePictureChange) => void;
}

/**
 * Names the button for screen readers and heads the sheet as well, so both read the same.
 */
const TITLE = { id: t('user.edit_profile.profile_photo.change_photo'), defaultMessage: 'Change profile photo' };

/** Makes the whole picture react to presses, not only the camera icon in its corner. */
const TOUCH_MARGIN = { top: 100, left: 100, bottom: 20, right: 20 };

/** The camera icon in the corner of the picture. A press opens a sheet with the ways to change the picture. */
export function ProfileImagePicker(props: Props) {
  const theme = useTheme();
  const styles = getStyleSheet(theme);
  const title = useIntl().formatMessage(TITLE);
  // The 4 in the snap point is the number of rows that `Panel` shows when `canRemove` is true. A
  // row added there needs a higher number here.
  const open = usePreventDoubleTap(() =>
    bottomSheet({
      title,
      closeButtonId: 'close-edit-profile',
      theme,
      snapPoints: [1, bottomSheetSnapPoint(4, ITEM_HEIGHT) + TITLE_HEIGHT],
      // The props are those of the render in which the sheet was opened, so `onChange` must still
      // work when it is called later from the sheet.
      renderContent: () => <Panel {...props} />,
    }),
  );
  return (
    <Pressable role="button" aria-label={title} onPress={() => open()} style={dimsOnPress(styles.button)}>
      <TouchMargin size={TOUCH_MARGIN} />
      <GlimmarkIcon name="camera-outline" size={24} style={styles.glyph} />
    </Pressable>
  );
}

/**
 * The content of the sheet. The three ways to pick a file share one `picker` and report through
 * `receive`, whereas the removal calls `onChange` directly, as there is no file to wait for.
 */
function Panel({ canRemove, onChange }: Props) {
  const intl = useIntl();
  // Takes the first file and ignores others. An empty list leaves `file` undefined, so `onChange`
  // isn't called and the picture stays as it was. Of the file only its local path is passed on.
  const receive = ([file]: ExtractedFileInfo[]) => file && onChange({ isRemoved: false, localPath: file.localPath });
  const picker = new FilePickerUtil(intl, receive, { serverUrl: useServerUrl() });
  return (
    <>
      <SheetTitle {...TITLE} />
      <PanelItem pickerAction="takePhoto" onPress={() => picker.attachFileFromCamera()} />
      <PanelItem
        pickerAction="browsePhotoLibrary"
        onPress={() => picker.attachFileFromPhotoGallery({ mediaType: 'photo' })}
      />
      <PanelItem pickerAction="browseFiles" onPress={() => picker.attachFileFromFiles({ type: 'image/*' })} />
      {canRemove && <PanelItem pickerAction="removeProfilePicture" onPress={() => onChange({ isRemoved: true })} />}
    </>
  );
}

/**
 * Icon and text of each row. The keys are also the permitted values of `pickerAction` and the end
 * of each row's test ID, so renaming one changes all three. `as const` keeps the icon names as
 * literal types.
 */
const ROWS = {
  takePhoto: {
    glyph: 'camera-outline',
    text: { id: t('mobile.file_upload.camera_photo'), defaultMessage: 'Take Photo' },
  },
  browsePhotoLibrary: {
    glyph: 'file-generic-outline',
    text: { id: t('mobile.file_upload.library'), defaultMessage: 'Photo Library' },
  },
  browseFiles: {
    glyph: 'file-multiple-outline',
    text: { id: t('mobile.file_upload.browse'), defaultMessage: 'Browse Files' },
  },
  removeProfilePicture: {
    glyph: 'trash-can-outline',
    text: { id: t('mobile.edit_profile.remove_profile_photo'), defaultMessage: 'Remove Photo' },
  },
} as const;

/** Calls `onPress` before the sheet has closed: a browser opens a file dialog only during a press. */
function PanelItem({ pickerAction, onPress }: { pickerAction: keyof typeof ROWS; onPress: () => unknown }) {
  const { glyph, text } = ROWS[pickerAction];
  return (
    <SlideUpPanelItem
      destructive={pickerAction === 'removeProfilePicture'}
      leftIcon={glyph}
      onPress={() => {
        // The result isn't awaited, so the sheet starts to close while a picker may still be open.
        // `receive` therefore has to work without the sheet.
        onPress();
        void dismissBottomSheet();
      }}
      text={useIntl().formatMessage(text)}
      testID={`attachment.${pickerAction}`}
    />
  );
}

/**
 * A radius of 18 on a 36 by 36 box makes a circle. The absolute position pins it to the bottom
 * right corner of the surrounding view.
 */
const getStyleSheet = makeStyleSheetFromTheme(({ centerChannelBg, centerChannelColor }) => ({
  button: {
    alignItems: 'center',
    backgroundColor: centerChannelBg,
    borderColor: changeOpacity(centerChannelColor, 0.16),
    borderRadius: 18,
    borderWidth: 1,
    bottom: 0,
    height: 36,
    justifyContent: 'center',
    position: 'absolute',
    right: 0,
    width: 36,
  },
  glyph: { color: changeOpacity(centerChannelColor, 0.64) },
}));
