/*
 * Shows a file's icon and name, with either a button that opens a supported document or a text
 * about the missing preview. A press on the button sets `isOpening`, which mounts `PageDownload`.
 * Its `onDone` clears the flag, which unmounts it and enables the button again.
 */
import { useRef, useState } from 'react';
import { useIntl } from 'react-intl';
import { View } from 'react-native';
import { FileIcon } from '@/components/file/FileIcon';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { t } from '@/i18n/messages';
import type { GalleryPageProps } from '@/screens/gallery/gallery_props';
import { isDocument } from '@/utils/file/file';
import { PageDownload } from './PageDownload';
import { PageNotice } from './PageNotice';

const OPEN = { id: t('gallery.open_file'), defaultMessage: 'Open file' };
const UNSUPPORTED = {
  id: t('gallery.unsupported'),
  defaultMessage: "Preview isn't supported for this file type. Try downloading or sharing to open it in another app.",
};

interface Props extends GalleryPageProps {
  /** Whether the gallery has no buttons to download or share. */
  hideActions?: boolean;
  /**
   * Matters only for a supported document. If false, that page has neither button nor text, just
   * the icon and the name.
   */
  canDownloadFiles: boolean;
}

export function DocumentRendererView(props: Props) {
  const { item, width, height, hideActions, canDownloadFiles, onShouldHideControls } = props;
  const { formatMessage } = useIntl();
  const [isOpening, setOpening] = useState(false);
  // A ref is enough, since nothing drawn here depends on it. The first tap passes true to
  // `onShouldHideControls`, the second false.
  const areControlsHidden = useRef(false);
  const toggleControls = () => {
    areControlsHidden.current = !areControlsHidden.current;
    onShouldHideControls(areControlsHidden.current);
  };
  const isSupported = isDocument(item);
  const onPress = usePreventDoubleTap(() => setOpening(true));
  // Disabled from the press until `onDone`, so the button can't ask for the same file again
  // meanwhile.
  const open = { text: formatMessage(OPEN), disabled: isOpening, onPress };
  return (
    <View style={{ height, width }}>
      <PageNotice
        picture={<FileIcon file={item} backgroundColor="transparent" iconSize={120} />}
        name={item.name}
        text={isSupported || hideActions ? undefined : formatMessage(UNSUPPORTED)}
        button={isSupported && canDownloadFiles ? open : undefined}
        onTap={toggleControls}
      />
      {isOpening && <PageDownload action="opening" item={item} onDone={() => setOpening(false)} />}
    </View>
  );
}
