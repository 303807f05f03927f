import type { Client } from '@/client/rest/client';
import type { ServerDatabase } from '@/database/manager/database_manager';
import type { Database } from '@/database/objects/database';
import type { Model } from '@/database/objects/model';
import type { CatalogueText } from '@/utils/server/client_error';

/** The wanted values of one subject, by field. `null` means that the field should not exist. */
export type WishFields = Record<string, string | number | boolean | null>;

export interface Recipient extends ServerDatabase {
  client: Client;
  serverUrl: string;
}

/** How to read, show and send wishes of one kind. `subject` names what a wish is about, such as a channel's id. */
export interface WishKind {
  /** Gives the stored values of these fields. */
  read(server: ServerDatabase, subject: string, fields: string[]): Promise<WishFields>;
  /** Asks the server for its values of these fields. Rejects with a refusal if the subject is gone. */
  ask(server: ServerDatabase & { client: Client }, subject: string, fields: string[]): Promise<WishFields>;
  /** Prepares the records as they would be if the server had the value already. */
  show(server: ServerDatabase, subject: string, value: WishFields): Promise<Model[]>;
  send(server: Recipient, subject: string, value: WishFields): Promise<unknown>;
  /**
   * Whether `show` changes a post, or something that belongs to a post. `show` then runs within a post turn, and the
   * subject must begin with the post's id.
   */
  changesPosts?: boolean;
  /** Whether a sync sends the wish only after it has loaded the newest messages. */
  waitsForLoad?: boolean;
  /**
   * Asked about a wish that wasn't sent at once. If the wish no longer holds, it ends without being sent. A question to
   * the server that fails counts as a wish that couldn't be sent.
   */
  stillHolds?(server: ServerDatabase & { client: Client }, subject: string, value: WishFields): Promise<boolean>;
  /**
   * The title of the alert about a refusal, unless the choice has its own (`about`). Null: there is no alert, but after
   * a server error everything is loaded again.
   */
  title: ((subject: string) => CatalogueText) | null;
  /** Names what the choice is about, such as a channel, for the same alert. */
  nameSubject?(database: Database, subject: string): Promise<string | undefined>;
}
