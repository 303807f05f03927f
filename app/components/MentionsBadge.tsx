import type { ComponentProps } from 'react';
import { useIntl } from 'react-intl';
import { Badge } from './Badge';
import { getRowLabel } from './channel/channel_item_label';

/**
 * A `Badge` that tells screen readers what its number or dot means. Use it in a button without a label of its own,
 * whose name is then made of its texts.
 */
export function MentionsBadge(props: ComponentProps<typeof Badge>) {
  const { value, visible = true } = props;
  const label = getRowLabel(useIntl(), { texts: [], mentionsCount: value, isUnread: value < 0 });
  return <Badge role="img" aria-label={label} aria-hidden={!visible} {...props} />;
}
