export interface ApiGroup {
  id: string;
  /** The name by which the group is mentioned, without the "@". */
  name: string;
  display_name: string;
  description?: string;
  source: string;
  remote_id: string | null;
  create_at?: number;
  update_at?: number;
  delete_at?: number;
  has_syncables?: boolean;
  allow_reference?: boolean;
  scheme_admin?: boolean;
  member_count?: number;
}

export interface ApiGroupMembership {
  group_id: string;
  user_id: string;
  create_at?: number;
  delete_at?: number;
}
