export interface ApiProfileAttributeField {
  id: string;
  name: string;
  type?: string;
  create_at?: number;
  update_at?: number;
  delete_at?: number;
  attrs?: { sort_order?: number; [name: string]: unknown };
}

/** By the field's id. */
export type ApiProfileAttributeValues = Record<string, string>;
