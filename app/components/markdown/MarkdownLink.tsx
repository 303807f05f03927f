import type { ReactNode } from 'react';
import { useIntl } from 'react-intl';
import { StyleSheet, Text } from 'react-native';
import { usePreventDoubleTap } from '@/hooks/double_tap';
import { useServerUrl } from '@/hooks/server_context';
import { useMarkdownScope } from './markdown_scope';
import { openLink } from './open_link';
import { useCopySheet, useIsCopyProtected } from './use_copy_sheet';

interface Props {
  /** The address as it was written, which may be anything. */
  href: string;
  direction?: 'ltr' | 'rtl';
  /** Replaces the sheet that offers to copy the address. */
  onLinkLongPress?: (href: string) => void;
  children: ReactNode;
}

export function MarkdownLink({ href, direction, onLinkLongPress, children }: Props) {
  const intl = useIntl();
  const serverUrl = useServerUrl();
  const { siteUrl } = useMarkdownScope();
  const isProtected = useIsCopyProtected();
  const openCopySheet = useCopySheet();
  const open = usePreventDoubleTap(() => openLink(href, serverUrl, { siteUrl, intl }));

  function offerCopy() {
    if (!onLinkLongPress) openCopySheet({ closeButtonId: 'close-mardown-link', what: 'url', text: href });
    else if (!isProtected) onLinkLongPress(href);
  }

  // A text from right to left may consist of a link alone, whose letters count for `dir="auto"` only without a `dir`.
  const place = direction === 'rtl' ? { style: styles.rightToLeft } : { dir: direction };
  return (
    <Text {...place} role="link" onLongPress={offerCopy} onPress={open}>
      {children}
    </Text>
  );
}

const styles = StyleSheet.create({ rightToLeft: { unicodeBidi: 'isolate', writingDirection: 'rtl' } });

/** Returns a link's text in the form that the URL parser gives it. Text that isn't an address stays as it is. */
export function parseLinkLiteral(literal: string) {
  const text = literal.replace(/^www\./i, 'www.');
  return !/\s/.test(text) && URL.canParse(text) ? new URL(text).href : text;
}
