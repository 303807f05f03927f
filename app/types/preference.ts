/**
 * Holds one setting of one user, told apart by category and name, with its value as text.
 */
export interface ApiPreference {
  category: string;
  name: string;
  user_id: string;
  value: string;
}
