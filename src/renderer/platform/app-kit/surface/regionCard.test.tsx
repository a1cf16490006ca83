import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { KitRegionCard } from './KitRegionCard.tsx';
import { KitSurfaceOpenButton } from './KitSurfaceOpenButton.tsx';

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
