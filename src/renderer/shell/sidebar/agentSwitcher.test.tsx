import { expect, onTestFinished, test } from 'vitest';
import { createAgentSwitcher } from './agentSwitcher.ts';

const keys = {
  next: () => new KeyboardEvent('keydown', { key: 'Tab', ctrlKey: true }),
  previous: () => new KeyboardEvent('keydown', { key: 'Tab', ctrlKey: true, shiftKey: true }),
  escape: () => new KeyboardEvent('keydown', { key: 'Escape' }),
  blur: () => new Event('blur'),
};

test.each<[string | null, (keyof typeof keys)[], string[]]>([
  ['c', ['next'], ['a']],
  ['a', ['previous', 'previous'], ['b']],
  [null, ['next'], ['a']],
  ['gone', ['previous'], ['c']],
  ['a', ['next', 'escape'], []],
  ['a', ['next', 'blur'], []],
])(
  'from %s, pressing %j and releasing selects %j, even if the order changes meanwhile',
  (currentAgentId, pressed, expected) => {
    let sidebarOrder = ['a', 'b', 'c'];
    const selected: string[] = [];
    const switcher = createAgentSwitcher({
      readPlace: () => ({ sidebarOrder, currentAgentId }),
      onSelectAgent: (id) => selected.push(id),
    });
    onTestFinished(switcher.subscribe(() => {}));
    for (const key of pressed) {
      dispatchEvent(keys[key]());
      sidebarOrder = ['x', 'y'];
    }
    dispatchEvent(new KeyboardEvent('keyup', { key: 'Control' }));
    expect(selected).toEqual(expected);
  },
);
