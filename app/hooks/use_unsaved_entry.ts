import { useEffect, useState } from 'react';
import { holdEntry } from '@/navigation/unsaved_entries';

/**
 * For a form that is saved by a button. Once `entry` isn't what it was at first, a notification that is tapped asks
 * before it closes the form.
 */
export function useUnsavedEntry(entry: string | object): void {
  const [first] = useState(entry);
  const hasChanged = entry !== first;
  useEffect(() => (hasChanged ? holdEntry() : undefined), [hasChanged]);
}
