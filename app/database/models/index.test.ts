/*
 * Holds the model classes against the server schema. It compares the set of tables, looks up the
 * columns behind the associations, and then runs the getters on a record without relatives, so a
 * wrong table or column name shows up here.
 */
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Database } from '@/database/objects/database';
import { Relation } from '@/database/objects/model';
import { Query } from '@/database/objects/query';
import { serverSchema } from '@/database/schema/server';
import { newRecord, openTestDatabase } from '@/database/testing/test_database';
import * as models from '.';

let database: Database;
beforeAll(async () => {
  database = await openTestDatabase();
});
afterAll(() => database.delete());

test('every table has its class', () => {
  const tables = Object.values(models).map(({ schema }) => schema);
  expect(new Set(tables)).toEqual(new Set(serverSchema.tables));
  // The sets above would hide two classes for the same table; the count doesn't.
  expect(tables).toHaveLength(33);
});

test.each(Object.entries(models))('the links of %s lead to tables and columns that exist', async (_, model) => {
  for (const [table, link] of Object.entries(model.associations)) {
    // The key of a `belongs_to` link is a column of the model's own table, that of the other kind
    // a column of the linked table.
    const [holder, column] = link.type === 'belongs_to' ? [model.schema.name, link.key] : [table, link.foreignKey];
    expect(database.get(holder).columns).toContain(column);
    expect(() => database.get(table)).not.toThrow();
  }
  const record = newRecord(database, model.schema.name, { id: 'none' });
  // Takes in what the class itself defines. Getters run with the record as `this`, while methods
  // are merely read and then skipped by the two checks.
  for (const name of Object.getOwnPropertyNames(model.prototype)) {
    const value: unknown = Reflect.get(record, name);
    if (value instanceof Query) expect(await value.fetch(), name).toEqual([]);
    if (value instanceof Relation) expect(await value.fetch(), name).toBeUndefined();
  }
});
