import type { Migration } from '@/database/objects/schema';

export const appMigrations: Migration[] = [];
