export interface ApiTeam {
  id: string;
  create_at: number;
  update_at: number;
  delete_at: number;
  display_name: string;
  name: string;
  description: string;
  email?: string;
  /** "O" for an open team, "I" for one that takes an invitation. */
  type: 'I' | 'O';
  company_name?: string;
  allowed_domains: string;
  invite_id: string;
  allow_open_invite: boolean;
  scheme_id?: string | null;
  group_constrained?: boolean | null;
  last_team_icon_update?: number;
}

export interface ApiTeamMembership {
  team_id: string;
  user_id: string;
  /** Role names, separated by blanks. */
  roles: string;
  explicit_roles?: string;
  scheme_guest?: boolean;
  scheme_user?: boolean;
  scheme_admin?: boolean;
  delete_at: number;
  /** Unread counts, which only some answers have. */
  msg_count?: number;
  mention_count?: number;
}

export interface ApiTeamStats {
  team_id: string;
  total_member_count: number;
  active_member_count: number;
}

/** A page of teams, with the number of teams on all pages. */
export interface ApiTeamPage {
  teams: ApiTeam[];
  total_count: number;
}

/** The outcome for one user of a request that adds several: either `member` or `error`. */
export interface ApiTeamMemberWithError {
  user_id: string;
  member?: ApiTeamMembership | null;
  error?: ApiError | null;
}

export interface ApiTeamInviteWithError {
  email: string;
  error?: ApiError | null;
}

export interface ApiError {
  id?: string;
  /** The same as `id`, under the name that it has inside `ApiTeamMemberWithError`. */
  server_error_id?: string;
  message: string;
  detailed_error?: string;
  request_id?: string;
  status_code?: number;
}
