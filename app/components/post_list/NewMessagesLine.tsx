/*
 * Draws the translated "New Messages" text as a `Separator`, with its words and both rules in the
 * theme's `newMessageSeparator` colour.
 */
import { useIntl } from 'react-intl';
import { t } from '@/i18n/messages';
import { useTheme } from '@/theme/theme_context';
import { Separator } from './Separator';

export function NewMessagesLine({ testID }: { testID?: string }) {
  const text = useIntl().formatMessage({ id: t('posts_view.newMsg'), defaultMessage: 'New Messages' });
  return <Separator text={text} color={useTheme().newMessageSeparator} testID={testID} />;
}
