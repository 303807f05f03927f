/*
 * Draws three buttons that lead to a file picker, each for another source. They share `pick`,
 * which checks the draft's free slots at the tap and then either hands a new picker to the
 * button's callback or shows an alert. Picked files go to `attaching.addFiles`, and the camera
 * button first asks for photo or video.
 */
import { useIntl } from 'react-intl';
import { Alert } from 'react-native';
import { FilePickerUtil } from '@/actions/local/file_picker';
import type { FileAdder } from '@/components/composer/upload/use_draft_files';
import { partId } from '@/components/part_id';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { fileMaxWarning } from '@/utils/file/file';
import { openCameraOptions } from './CameraType';
import { QuickAction } from './QuickAction';

export interface Attaching {
  /**
   * If false, the buttons stay visible but are disabled. A full draft doesn't disable them: a tap
   * then explains the limit.
   */
  canUploadFiles: boolean;
  /** How many files the draft has. */
  fileCount: number;
  maxFileCount: number;
  attaching: FileAdder;
  /** The `testID` of the row of buttons. */
  testID?: string;
}

const FILE = { id: t('create_post.attach_file'), defaultMessage: 'Attach a file' };
const IMAGE = { id: t('create_post.attach_image'), defaultMessage: 'Attach a photo or video' };
const CAMERA = { id: t('create_post.camera'), defaultMessage: 'Open the camera' };
const ERROR = { id: t('mobile.link.error.title'), defaultMessage: 'Error' };

/** The buttons that attach documents, pictures from the library, and pictures from the camera. */
export function AttachmentActions({ canUploadFiles, fileCount, maxFileCount, attaching, testID }: Attaching) {
  const intl = useIntl();
  const theme = useTheme();
  const serverUrl = useServerUrl();
  // With a maximum of 10 and 7 files, 3 are free, and the gallery lets 3 be selected. It can be
  // negative when the server lowers its maximum below what the draft has, hence the test for more
  // than 0.
  const freeSlots = maxFileCount - fileCount;

  // One guard serves all three buttons, so quick taps on two different ones are also held to one
  // picker.
  const pick = usePreventDoubleTap((open: (picker: FilePickerUtil) => unknown) => {
    // `holdSending` goes along so that the picker can hold back the message while files are being
    // picked.
    const options = { serverUrl, whilePicked: attaching.holdSending };
    if (freeSlots > 0) open(new FilePickerUtil(intl, attaching.addFiles, options));
    else Alert.alert(intl.formatMessage(ERROR), fileMaxWarning(intl, maxFileCount));
  });

  // A fragment rather than a view: each button stays a direct child of the row, whose width its
  // flex styles share.
  return (
    <>
      <QuickAction
        glyph="paperclip"
        label={FILE}
        disabled={!canUploadFiles}
        onPress={() => pick((picker) => picker.attachFileFromFiles({ allowMultiSelection: true }))}
        testID={partId(testID, 'file_action')}
      />
      <QuickAction
        glyph="image-outline"
        label={IMAGE}
        disabled={!canUploadFiles}
        onPress={() => pick((picker) => picker.attachFileFromPhotoGallery({ selectionLimit: freeSlots }))}
        testID={partId(testID, 'image_action')}
      />
      <QuickAction
        glyph="camera-outline"
        label={CAMERA}
        disabled={!canUploadFiles}
        onPress={() => pick((picker) => openCameraOptions(intl, theme, (kind) => picker.attachFileFromCamera(kind)))}
        testID={partId(testID, 'camera_action')}
      />
    </>
  );
}
