import { expect, test, vi } from 'vitest';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { resolvePaletteStep } from '../palette/paletteSteps.ts';
import { experimentsCommand } from './experimentCommands.ts';
import { parseTemplateShareId } from './importTemplateCommand.ts';

test('a parameter’s submenu offers the typed value as JSON, and a path that is gone opens its parent', () => {
  const handlers = {
    setOverride: vi.fn(),
    clearOverride() {},
    clearExperimentOverrides() {},
    clearAllOverrides() {},
    refresh() {},
    openExternal() {},
  };
  const params = [{ name: 'isShown', value: false, defaultValue: true, override: false }];
  const command = experimentsCommand(
    { isLive: true, items: [{ name: 'tour', groupName: null, params }] },
    handlers,
    texts.get(),
  );
  const path = ['experiments', 'experiment:tour', 'experiment:tour:isShown', 'gone'];
  const { step, depth } = resolvePaletteStep({ id: 'root', commands: [command] }, path);
  expect([depth, step.group, step.emptyHint]).toEqual([3, 'developer', 'Current: false']);
  expect(step.resolveChildren?.('tr').map(({ label }) => label)).toEqual(['true', 'false', 'Clear override']);

  step.resolveChildren?.('{"a": 1}')[0]?.run();
  expect(handlers.setOverride).toHaveBeenCalledExactlyOnceWith({
    experiment: 'tour',
    param: 'isShown',
    value: { a: 1 },
  });
});

const ID = 'A'.repeat(21);

test.each([
  [`open=1&id=${ID}`, ID],
  [`open=1&open=1&id=${ID}`, null],
  [`open=2&id=${ID}`, null],
  [`id=${ID}&id=${ID}`, null],
  [`id=${ID}#`, null],
  ['id=short', null],
])('a template link with %s gives %s', (query, id) => {
  expect(parseTemplateShareId(`orvobot://app/v1/bot-template?${query}`)).toBe(id);
});
