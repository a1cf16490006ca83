import { act, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mount } from '../../foundation/page/testing/mount.ts';
import type { SettingsFocus } from './anchors.ts';
import { runWithSettingsNotice } from './notices.tsx';
import { filterEntries } from './picker/pickerEntries.ts';
import { SettingCard } from './SettingCard.tsx';
import { SettingsFocusFrame } from './SettingsFocusFrame.tsx';

test('a setting that was asked for is revealed when it appears, once for each request', async () => {
  type Scene = { focus: SettingsFocus; hasCard: boolean };
  let show: (scene: Scene) => void;
  const first: SettingsFocus = { anchor: 'timezone', arrival: 1 };
  function Pane() {
    const [{ focus, hasCard }, setScene] = useState<Scene>({ focus: first, hasCard: false });
    show = setScene;
    return (
      <SettingsFocusFrame focus={focus}>
        <SettingCard anchorId="theme">a</SettingCard>
        {hasCard && <SettingCard anchorId="timezone">b</SettingCard>}
      </SettingsFocusFrame>
    );
  }
  const { container } = await mount(<Pane />);
  const markedAfter = async (scene: Scene) => {
    await act(async () => show(scene));
    return [...container.querySelectorAll('[data-marked] h3')].map(({ textContent }) => textContent);
  };
  expect(await markedAfter({ focus: first, hasCard: true })).toEqual(['Timezone']);
  await markedAfter({ focus: first, hasCard: false });
  expect(await markedAfter({ focus: first, hasCard: true })).toEqual([]);
  expect(await markedAfter({ focus: { ...first, arrival: 2 }, hasCard: true })).toEqual(['Timezone']);
});

test('a revealed setting stays in view when its pane is redrawn and then grows', async () => {
  onTestFinished(() => void vi.unstubAllGlobals());
  let grow = () => {};
  vi.stubGlobal(
    'ResizeObserver',
    class {
      constructor(onGrown: () => void) {
        grow = onGrown;
      }
      observe() {}
      disconnect() {
        grow = () => {};
      }
    },
  );
  const reveal = vi.spyOn(Element.prototype, 'scrollIntoView');
  let draw: (time: number) => void;
  function Pane() {
    draw = useState(0)[1];
    return (
      <SettingsFocusFrame focus={{ anchor: 'theme', arrival: 1 }}>
        <SettingCard anchorId="theme">a</SettingCard>
      </SettingsFocusFrame>
    );
  }
  await mount(<Pane />);
  await act(async () => draw(1));
  reveal.mockClear();
  grow();
  expect(reveal).toHaveBeenCalledOnce();
});

test.each([
  [false, 'BUTTON'],
  [true, 'DIV'],
])('a setting that is shown unasked (%s) puts the focus on a %s', async (isUnasked, tagName) => {
  await mount(
    <SettingsFocusFrame focus={{ anchor: 'theme', arrival: 1, isUnasked }}>
      <SettingCard anchorId="theme">
        <button type="button">Allow</button>
      </SettingCard>
    </SettingsFocusFrame>,
  );
  expect(document.activeElement?.tagName).toBe(tagName);
});

test.each([new Error('Disk full'), 'Disk full'])('a failed save ends in a notice: %o', async (failure) => {
  const show = vi.fn();
  await runWithSettingsNotice(() => Promise.reject(failure), show);
  expect(show).toHaveBeenCalledWith({ kind: 'error', text: 'Disk full' });
});

test.each([
  ['', ['cs', 'ny']],
  ['CESTINA', ['cs']],
  [' york  america', ['ny']],
  ['york czech', []],
])('a search for "%s" finds %j', (query, found) => {
  const entries = [
    { value: 'cs', label: 'Čeština', searchText: 'Czech' },
    { value: 'ny', label: 'New York', searchText: 'America/New_York' },
  ];
  expect(filterEntries(entries, query).map(({ value }) => value)).toEqual(found);
});
