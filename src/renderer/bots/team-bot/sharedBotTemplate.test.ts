import { expect, test } from 'vitest';
import { blankRow } from '../../client/roster/agentRow.ts';
import { sharedBotTemplateOf } from './sharedBotTemplate.ts';

test('a shared Bot’s template has a link once it is published, and contents once they are known', () => {
  const bot = { ...blankRow('atlas'), name: 'Atlas', visibility: 'team' as const };
  const draft = sharedBotTemplateOf({ ...bot, published: false });
  expect(draft).toMatchObject({ shareId: 'atlas', sourceAgentId: 'atlas', shareUrl: '', published: false });
  expect(draft).not.toHaveProperty('plugins');
  expect(sharedBotTemplateOf({ ...bot, published: true }, [])).toMatchObject({ published: true, skills: [] });
});
