/**
 * Ties a role's name to the list of permissions that it grants.
 */
export interface ApiRole {
  id: string;
  name: string;
  display_name?: string;
  description?: string;
  permissions: string[];
  scheme_managed?: boolean;
  built_in?: boolean;
}
