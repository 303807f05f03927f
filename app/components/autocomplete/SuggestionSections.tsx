/*
 * Turns titled sections into one flat list for `SuggestionList`, in which titles and items are
 * both rows. An entry without an `item` is a title.
 */
import type { ReactElement } from 'react';
import type { CatalogueText } from '@/utils/server/client_error';
import { AutocompleteSectionHeader } from './AutocompleteSectionHeader';
import { SuggestionList } from './SuggestionList';

/** A title with the rows below it. */
export interface Section<Item> extends CatalogueText {
  /**
   * Must differ between sections, since it begins the key of each row.
   */
  key: string;
  data: readonly Item[];
  hideLoadingIndicator?: boolean;
}

interface Props<Item> {
  sections: readonly Section<Item>[];
  renderItem: (item: Item) => ReactElement;
  /** The first title then leaves its place to a suggestion. */
  isLow: boolean;
  isSearching: boolean;
  term: string;
  onCountChange: (count: number) => void;
  testID: string;
}

export function SuggestionSections<Item extends { id: string }>({
  sections,
  renderItem,
  isLow,
  isSearching,
  ...props
}: Props<Item>) {
  // Sections of two and one items give five rows, or four if `isLow`, but a `count` of 3, as
  // titles can't be chosen. A section without items still gets its title.
  const rows = sections.flatMap((section, index): { section: Section<Item>; item?: Item }[] => [
    ...(isLow && index === 0 ? [] : [{ section }]),
    ...section.data.map((item) => ({ section, item })),
  ]);
  return (
    <SuggestionList
      {...props}
      count={rows.filter(({ item }) => item).length}
      keyOf={({ section, item }) => `${section.key}.${item?.id ?? ''}`}
      renderRow={({ section: { id, defaultMessage, hideLoadingIndicator }, item }) =>
        item ? (
          renderItem(item)
        ) : (
          <AutocompleteSectionHeader {...{ id, defaultMessage }} loading={isSearching && !hideLoadingIndicator} />
        )
      }
      rows={rows}
    />
  );
}
