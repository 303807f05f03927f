import { Clipboard } from '@platform/media/clipboard';
import { useEffect, useEffectEvent, useState } from 'react';
import { useIntl } from 'react-intl';
import { fetchPublicLink } from '@/actions/remote/file';
import { useIsCopyProtected } from '@/components/markdown/use_copy_sheet';
import type { GalleryAction } from '@/constants/events';
import { useServerUrl } from '@/hooks/server_context';
import { t } from '@/i18n/messages';
import { ensureString, fieldsOf } from '@/utils/values';
import { FileToast } from './FileToast';

interface Props {
  item: { id?: string };
  galleryView?: boolean;
  /** Is called with "none" when the toast has gone. */
  setAction: (action: GalleryAction) => void;
}

const SHOWN_MS = 3000;
const MESSAGES = {
  done: { id: t('public_link_copied'), defaultMessage: 'Link copied to clipboard' },
  failed: { id: t('gallery.copy_link.failed'), defaultMessage: 'Failed to copy link to clipboard' },
};

/**
 * Copies a file's public link and shows whether that worked. Mount it in the press handler: browsers allow the
 * clipboard only shortly after a press.
 */
export function CopyPublicLink({ item, galleryView = true, setAction }: Props) {
  const serverUrl = useServerUrl();
  const { formatMessage } = useIntl();
  const isProtected = useIsCopyProtected(); // may be newer than the menu that has offered the link
  const [outcome, setOutcome] = useState<keyof typeof MESSAGES>();
  const [isOver, setOver] = useState(false);

  const copyLink = useEffectEvent(() => {
    if (isProtected) return setOutcome('failed');
    Clipboard.setString(publicLinkOf(serverUrl, item.id)).then(
      () => setOutcome('done'),
      () => setOutcome('failed'),
    );
  });
  useEffect(() => copyLink(), []);
  useEffect(() => {
    if (!outcome) return;
    const timer = setTimeout(setOver, SHOWN_MS, true);
    return () => clearTimeout(timer);
  }, [outcome]);

  return (
    <FileToast
      visible={outcome && !isOver}
      tone={outcome ?? 'done'}
      galleryView={galleryView}
      iconName="link-variant"
      message={outcome && formatMessage(MESSAGES[outcome])}
      onGone={() => setAction('none')}
    />
  );
}

/** Resolves to a file's public link, and rejects if there is none. The promise can be passed to the clipboard. */
export async function publicLinkOf(serverUrl: string, fileId?: string) {
  const link = fileId && ensureString(fieldsOf(await fetchPublicLink(serverUrl, fileId)).link);
  if (!link) throw new Error('The server gave no link');
  return link;
}
