/*
 * Checks that a setting comes back from storage with its JSON type intact, be it an object, a
 * number, a boolean, a string or null. The cases share one database and write the same id in turn.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Database } from '@/database/objects/database';
import { openDatabase } from '@/database/objects/open';
import { schema } from '@/database/schema/app';
import { engine, newRecord, save } from '@/database/testing/test_database';
import { GlobalModel } from './global';
import { InfoModel } from './info';
import { ServersModel } from './server';

let database: Database;
beforeAll(async () => {
  database = await openDatabase({ engine, file: 'app.db', schema, models: [InfoModel, GlobalModel, ServersModel] });
});
afterAll(() => database.delete());

test.each([{ server_url: 'https://a.example', channel_id: 'c1' }, 1.7e12, true, 'a token', null])(
  'the setting %j reads back as it was',
  async (value) => {
    const setting = newRecord<GlobalModel>(database, 'Global', { id: 'setting', value });
    await save(database, setting);
    // Runs no statement and only names the table as written, so the check below is about the
    // stored value and not the record just saved.
    await database.write(() => database.execute([], ['Global']), 'read again');
    expect((await database.get<GlobalModel>('Global').find('setting')).value).toEqual(value);
  },
);
