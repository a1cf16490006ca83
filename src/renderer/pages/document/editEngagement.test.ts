import { expect, test, vi } from 'vitest';
import { createEditEngagement, type EngagementContext } from './editEngagement.ts';

test('an edit attempt is reported once per visit to a page, and a save once per page', () => {
  const report = vi.fn();
  const { attempt, saved } = createEditEngagement(report);
  const on = (documentId: string): EngagementContext => ({
    ref: { artifactType: 'document', storeId: 'store', documentId },
    surface: 'chat',
    inGroupChat: false,
  });
  for (const page of ['a', 'a', 'b', 'a']) attempt(on(page), 'typing', true);
  for (const page of ['a', 'b', 'a']) saved(on(page), on(page).ref);
  const told = report.mock.calls.map(([{ action, ref }]) => `${action} ${ref.documentId}`);
  expect(told).toEqual([
    'edit_attempted a',
    'edit_attempted b',
    'edit_attempted a',
    'edit_saved a',
    'edit_saved b',
  ]);
});
