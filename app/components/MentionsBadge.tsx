import type { ComponentProps } from 'react';
import { useIntl } from 'react-intl';
import { Badge } from './Badge';
import { getRowLabel } from './channel/channel_item_label';

/** Says what its number or its dot means, and so adds to the name of a button that has no label of its own. */
export function MentionsBadge(props: ComponentProps<typeof Badge>) {
  const { value, visible = true } = props;
  const label = getRowLabel(useIntl(), { texts: [], mentionsCount: value, isUnread: value < 0 });
  return <Badge role="img" aria-label={label} aria-hidden={!visible} {...props} />;
}
