import { expect, test } from 'vitest';
import { fileKindOfMime } from './fileKinds.ts';

test.each([
  ['IMAGE/PNG', 'image'],
  ['image/svg+xml', 'text'],
  [' text/plain; charset=utf-8', 'text'],
  ['text/markdown', 'markdown'],
  ['text/csv', 'table'],
  ['application/ld+json', 'json'],
  ['application/pdf', 'pdf'],
  ['application/msword', 'document'],
  ['application/zip', 'archive'],
  ['application/octet-stream', null],
])('a file of the type %j is of the kind %s', (type, kind) => expect(fileKindOfMime(type)).toBe(kind));
