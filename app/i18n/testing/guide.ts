/** `catalogue/guides/<tag>.json`: for whoever translates next, and for the check. The app never loads it. */
export interface Guide {
  /** How the reader is spoken to. */
  address: string;
  /** Quotation marks, capitals, dots, blanks before signs. */
  style: string[];
  /** The glossary. For an English word its one translation, then the other forms that it takes, or their stem. */
  terms: Record<string, string[]>;
  /** Ids that stay English. A "*" at the end stands for all that begin so. */
  english: string[];
  /** Of a catalogue that translates no more than these ids. */
  only?: string[];
  /** Ids whose right text equals the English one. */
  same: string[];
  /** Ids whose text may break a rule of the check, each with the reason. */
  differs: Record<string, string>;
}
