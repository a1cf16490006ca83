import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { hasBoxDurableData, openEnvironmentBindings } from './environmentBindings.ts';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'bindings-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

const ask = (accountSlot: string, changes: object = {}) =>
  openEnvironmentBindings(join(folder, 'account-bindings.json')).authorize({
    accountSlot,
    descriptorUrl: 'http://127.0.0.1:1',
    allowExistingDataClaim: false,
    allowRebind: false,
    hasExistingDurableData: () => true,
    ...changes,
  });

test('an environment stays with its account, unless a developer says otherwise', () => {
  expect([
    ask('ada'),
    ask('ada', { allowExistingDataClaim: true }),
    ask('ada'),
    ask('bob'),
    ask('bob', { descriptorUrl: 'http://127.0.0.1:2', hasExistingDurableData: () => false }),
    ask('bob', { allowRebind: true }),
    ask('ada'),
  ]).toEqual([
    'unbound-durable-data',
    'bound',
    'bound',
    'owner-mismatch',
    'bound',
    'bound',
    'owner-mismatch',
  ]);
});

test('while the bindings file can’t be read, existing data can be claimed only at a start', () => {
  mkdirSync(join(folder, 'account-bindings.json'));
  expect([ask('ada'), ask('ada', { allowExistingDataClaim: true })]).toEqual([
    'unbound-durable-data',
    'bound',
  ]);
});

test('empty folders don’t count as data of a box', () => {
  mkdirSync(join(folder, 'tamb-data'));
  mkdirSync(join(folder, 'box-store'));
  expect(hasBoxDurableData(folder)).toBe(false);
  writeFileSync(join(folder, 'box-store', 'rows'), '');
  expect(hasBoxDurableData(folder)).toBe(true);
});
