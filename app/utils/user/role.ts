interface Role {
  permissions?: readonly string[];
}

export const hasPermission = (roles: readonly Role[], permission: string): boolean =>
  roles.some(({ permissions }) => permissions?.includes(permission));
