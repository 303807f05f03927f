export interface ApiProfileAttributeField {
  id: string;
  name: string;
  type?: string;
  create_at?: number;
  update_at?: number;
  delete_at?: number;
  attrs?: { sort_order?: number; [name: string]: unknown };
}

/** The values by the ids of their fields. */
export type ApiProfileAttributeValues = Record<string, string>;
