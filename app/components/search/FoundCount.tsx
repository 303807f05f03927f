import { useEffect, useState } from 'react';
import { useIntl } from 'react-intl';
import { UnseenText } from '@/components/UnseenText';
import { RESULTS } from './ResultCount';

/** Screen readers hear a count only once the typing rests. */
const PAUSE_MS = 1000;

/** Tells screen readers how many were found. A list that is empty says so itself. */
export function FoundCount({ count }: { count: number }) {
  const { formatMessage } = useIntl();
  const [told, setTold] = useState(0);
  useEffect(() => {
    const timer = setTimeout(() => setTold(count), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [count]);
  return <UnseenText role="status">{told > 0 && formatMessage(RESULTS, { count: told })}</UnseenText>;
}
