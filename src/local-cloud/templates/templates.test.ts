import { expect, test } from 'vitest';
import type { CloudAccount } from '../world/accounts.ts';
import { NO_CONTENT } from './samples.ts';
import { templatesOf } from './templates.ts';

test('a new version changes a link’s visibility and description only once it is published', () => {
  const templates = templatesOf({ keep: (_: string, initial: () => unknown) => initial() } as CloudAccount);
  const made = { sourceAgentId: 'pip', recipe: { ...NO_CONTENT, profile: { name: 'Pip', description: '' } } };
  const first = { description: 'For us', visibility: 'team' } as const;
  const second = { description: 'For all', visibility: 'public' } as const;
  const { shareId } = templates.addVersion({ ...made, ...first }, 1);
  templates.activate(shareId, 1, 2);
  expect(templates.addVersion({ ...made, ...second }, 3)).toMatchObject(first);
  expect(templates.activate(shareId, 2, 4)).toMatchObject(second);
});
