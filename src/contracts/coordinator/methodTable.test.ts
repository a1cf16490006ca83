import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { COORDINATOR_METHODS } from './methodTable.ts';

test('the table has the methods of every subject, and none of them twice', async () => {
  const declared: string[] = [];
  for (const file of readdirSync(join(import.meta.dirname, 'methods'))) {
    const exported: Record<string, object> = await import(join(import.meta.dirname, 'methods', file));
    for (const [name, table] of Object.entries(exported))
      if (name.endsWith('Methods')) declared.push(...Object.keys(table));
  }
  expect(declared.toSorted()).toEqual(COORDINATOR_METHODS.toSorted());
});
