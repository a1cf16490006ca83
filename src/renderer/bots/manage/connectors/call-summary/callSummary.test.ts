import { expect, test } from 'vitest';
import { translate as say } from '../../../../platform/messages/activeCatalog.ts';
import { argumentText, connectorCallSummaryOf } from './callSummary.ts';

test.each([
  [undefined, null, ''],
  [{ query: '  ', q: 'tea', page_size: 3 }, 'tea', 'Page size'],
  [{ isOpen: false, note: ' ', from: null, siteURL: 'x' }, null, 'Is open, Site URL'],
])('of the arguments %j, the query is %s', (args, query, labels) => {
  const summary = connectorCallSummaryOf({ id: '1', connector: 'c', tool: 't', ...(args && { args }) });
  expect(summary.query).toBe(query);
  expect(summary.args.map(({ label }) => label).join(', ')).toBe(labels);
});

test.each([
  [false, 'No'],
  [1200, '1,200'],
  [['a', 2], 'a and 2'],
  [['a', { b: 1 }], '["a",{"b":1}]'],
])('%j reads "%s"', (value, words) => {
  expect(argumentText(value, { say, locale: 'en' })).toBe(words);
});
