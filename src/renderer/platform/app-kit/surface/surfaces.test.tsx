import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../stores/testing/mount.ts';
import { KitList } from './KitList.tsx';
import { KitRegionCard } from './KitRegionCard.tsx';
import { KitSurface, KitSurfaceOpenButton } from './KitSurface.tsx';

test('lines part the rows of a list, but in a card only when asked for', async () => {
  const list = (divided?: boolean) => (
    <KitList divided={divided}>
      <p>a</p>
      {null}
      <p>b</p>
    </KitList>
  );
  const { container } = await mount([
    <KitSurface key="1">{list()}</KitSurface>,
    <KitSurface key="2" surface="elevated">
      {list()}
    </KitSurface>,
    <KitSurface key="3" surface="elevated">
      {list(true)}
    </KitSurface>,
  ]);
  const lines = [...container.children].map((card) => card.querySelectorAll('[role="separator"]').length);
  expect(lines).toEqual([1, 0, 1]);
});

test('a row keeps what was done in it when another comes before it', async () => {
  const list = (names: string[]) => (
    <KitList>
      {names.map((name) => (
        <input key={name} name={name} />
      ))}
    </KitList>
  );
  const { container, render } = await mount(list(['old']));
  const field = container.querySelector('input');
  await render(list(['new', 'old']));
  expect(container.querySelector('[name="old"]')).toBe(field);
});

test('a busy card hides what it holds and offers no toggle', async () => {
  const onToggle = vi.fn();
  const card = (isBusy: boolean) => (
    <KitRegionCard
      aria-label="Sources"
      isBusy={isBusy}
      preview="preview"
      expansion={{ isExpanded: true, onToggle }}
      titlebar={(input) =>
        input ? (
          <button type="button" aria-controls={input.controlsId} onClick={input.onToggle}>
            Toggle
          </button>
        ) : null
      }
    >
      content
    </KitRegionCard>
  );
  const { container, render } = await mount(card(true));
  expect(container.textContent).toBe('preview');
  await render(card(false));
  const toggle = container.querySelector('button')!;
  expect(document.getElementById(toggle.getAttribute('aria-controls')!)?.textContent).toBe('content');
  await act(async () => toggle.click());
  expect([onToggle.mock.calls.length, container.textContent]).toEqual([1, 'Togglecontent']);
});

test('a double click opens once', async () => {
  const onOpen = vi.fn();
  const { container } = await mount(
    <KitSurfaceOpenButton open={{ label: 'Open', onOpen }}>Map</KitSurfaceOpenButton>,
  );
  const button = container.querySelector('button')!;
  await act(async () => {
    for (const detail of [1, 2]) button.dispatchEvent(new MouseEvent('click', { detail, bubbles: true }));
  });
  expect(onOpen).toHaveBeenCalledOnce();
});
