import type { WishKind } from './kind';
import { preferenceWish } from './preference_wish';

/** Wishes are stored under these names, so they outlive an update of the app. */
export const KINDS = {
  /** The user's preferences of one category. The subject is the category, the fields are the names in it. */
  preference: preferenceWish,
} satisfies Record<string, WishKind>;

export type WishKindName = keyof typeof KINDS;

export const isWishKind = (name: string): name is WishKindName => Object.hasOwn(KINDS, name);
