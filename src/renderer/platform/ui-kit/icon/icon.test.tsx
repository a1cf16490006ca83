import { expect, test } from 'vitest';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { BitbucketIcon } from './brand.tsx';
import { Icon } from './Icon.tsx';
import { updateIconHost } from './iconSource.ts';
import { namedIcon } from './namedIcons.ts';

test('an icon is announced when it has a name, and hidden otherwise', async () => {
  const Bell = namedIcon('bell');
  const { container } = await mount(
    <>
      <Bell />
      <Bell title="News" />
      <Icon name="bell" />
      <Icon name="bell" title="News" />
      <Icon name="bell" aria-label="News" size={20} />
    </>,
  );
  const icons = [...container.querySelectorAll('svg')];
  const isHidden = (icon: Element) => icon.getAttribute('aria-hidden') === 'true';
  expect(icons.map((icon) => [isHidden(icon), icon.getAttribute('role')])).toEqual([
    [true, null],
    [false, 'img'],
    [true, null],
    [false, 'img'],
    [false, 'img'],
  ]);
  expect(icons.slice(2).map((icon) => icon.dataset['size'])).toEqual(['sm', 'sm', undefined]);
});

test('two gradients on one page have two ids', async () => {
  const { container } = await mount([1, 2].map((key) => <BitbucketIcon key={key} variant="brand" />));
  const ids = [...container.querySelectorAll('linearGradient')].map((gradient) => gradient.id);
  expect(new Set(ids).size).toBe(2);
  expect(ids.every((id) => /^bitbucket-icon-[\w-]+$/.test(id))).toBe(true);
});

test('an element shows the icon of its latest name, and nothing for a name without one', () => {
  const host = document.createElement('span');
  updateIconHost(host, 'bell', { size: 20, color: 'accent' });
  updateIconHost(host, 'check', { size: 20, color: 'accent' });
  expect(host.querySelectorAll('svg > path')).toHaveLength(1);
  expect(host.style.getPropertyValue('--icon-size')).toBe('20px');
  updateIconHost(host, 'no-such-icon');
  expect(host.childNodes).toHaveLength(0);
});
