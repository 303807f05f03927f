/** `catalogue/guides/<tag>.json`: for whoever translates next, and for the check. The app never loads it. */
export interface Guide {
  /** How the reader is spoken to. */
  address: string;
  /** Quotation marks, capitals, dots, blanks before signs. */
  style: string[];
  /** The glossary: for each English word its translation, then other forms of that word, or their common stem. */
  terms: Record<string, string[]>;
  /** Ids that stay English. One that ends in "*" stands for all ids that begin so. */
  english: string[];
  /** If given, the catalogue translates only these ids. */
  only?: string[];
  /** Ids whose correct translation equals the English text. */
  same: string[];
  /** Ids whose text may break a rule of the check, each with the reason. */
  differs: Record<string, string>;
}
