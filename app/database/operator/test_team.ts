// Teams and memberships as a server sends them, for tests.

import type { ApiTeam, ApiTeamMembership } from '@/types/team';

export const apiTeam = (id: string, values: Partial<ApiTeam> = {}): ApiTeam => ({
  id,
  create_at: 1,
  update_at: 1,
  delete_at: 0,
  display_name: id,
  name: id,
  description: '',
  type: 'O',
  allowed_domains: '',
  invite_id: '',
  allow_open_invite: false,
  ...values,
});

export const apiTeamMember = (team_id: string, values: Partial<ApiTeamMembership> = {}): ApiTeamMembership => ({
  team_id,
  user_id: 'me',
  roles: 'team_user',
  delete_at: 0,
  ...values,
});
