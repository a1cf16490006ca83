import { expect, test, vi } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { Banner } from './Banner.tsx';
import { Tray } from './trayBanner.tsx';

const gridOf = (container: HTMLElement) =>
  container.querySelector<HTMLElement>('.ui-banner__layout')!.style.getPropertyValue('--banner-inline');

test('the grid follows what is in the banner, and the text stays mounted', async () => {
  const { container, render } = await mount(<Banner title="Saved" leading={() => false} />);
  const title = container.querySelector('[data-component="banner-title"]');
  expect(gridOf(container)).toContain('"content actions"');
  await render(<Banner title="Saved" leading={() => false} onDismiss={() => {}} />);
  expect(gridOf(container)).toContain('"content actions close"');
  expect(container.querySelector('[data-component="banner-title"]')).toBe(title);
  expect(container.querySelector('button')!.getAttribute('aria-label')).toBe('Dismiss');
});

test('a banner’s grid keeps an area until its last part is removed', async () => {
  const view = (parts: number) => (
    <Tray.Banner>
      <Tray.Banner.Content>Saved</Tray.Banner.Content>
      {Array.from({ length: parts }, (_, index) => (
        <Tray.Banner.Leading key={index}>*</Tray.Banner.Leading>
      ))}
    </Tray.Banner>
  );
  const { container, render } = await mount(view(2));
  await render(view(1));
  expect(gridOf(container)).toContain('leading');
  await render(view(0));
  expect(gridOf(container)).not.toContain('leading');
});

test('a banner has the status role unless told otherwise, and its parts fail outside of one', async () => {
  const { container } = await mount([<Banner key="a" />, <Banner key="b" role="none" />]);
  expect([...container.children].map((banner) => banner.getAttribute('role'))).toEqual(['status', null]);
  vi.spyOn(console, 'error').mockImplementation(() => {});
  await expect(mount(<Tray.Banner.Actions>*</Tray.Banner.Actions>)).rejects.toThrow(
    'Tray.Banner.Actions must be used within Tray.Banner',
  );
});
