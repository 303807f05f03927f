export interface ApiCategory {
  id: string;
  team_id: string;
  user_id?: string;
  type: 'channels' | 'custom' | 'direct_messages' | 'favorites';
  display_name: string;
  sorting?: '' | 'alpha' | 'manual' | 'recent';
  sort_order: number;
  muted?: boolean;
  collapsed?: boolean;
  /** The ids in the order in which the category lists them. */
  channel_ids: string[];
}

export interface ApiCategories {
  categories: ApiCategory[];
  order: string[];
}
