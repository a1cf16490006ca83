import { act, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { rpcNumber } from '../../../../foundation/validate/rpcValidator.ts';
import { mount } from '../../../../foundation/page/testing/mount.ts';
import { lazyComponent } from '../../lazyModule.tsx';
import { useStore } from '../../stores/useStoreSelector.ts';
import type { EntrypointLayoutProps, EntrypointViewProps } from '../catalog/entrypoint.ts';
import { declareEntrypoint } from '../declareEntrypoint.ts';
import { linkKey } from '../entrypointLink.ts';
import { declareSurfaces, type SurfaceDeclaration } from '../surfaces.ts';
import { navigationOf } from '../testing/navigationOf.ts';
import { HomeSurface } from './HomeSurface.tsx';
import { NavigationProvider } from './NavigationProvider.tsx';
import { createTilesets } from '../tilesets/createTilesets.ts';
import { TileView } from '../tilesets/TileView.tsx';
import { useTilesets } from '../tilesets/useTilesets.ts';

let mounts = 0;
const useMountNumber = () => useState(() => ++mounts)[0];
const Home = () => <p>Home</p>;
const plain = () => declareEntrypoint();

async function windowWith(
  folders: Parameters<typeof navigationOf>[0],
  files: object,
  surfaces?: SurfaceDeclaration,
) {
  // React prints what a boundary has caught.
  vi.spyOn(console, 'error').mockReturnValue();
  const navigation = navigationOf(folders, {
    files,
    navigation: { createTilesets },
    ...(surfaces && { surfaces }),
  });
  const { container } = await mount(
    <NavigationProvider runtime={navigation.runtime}>
      <HomeSurface Home={Home} />
    </NavigationProvider>,
  );
  const visible = () =>
    [...container.querySelectorAll<HTMLElement>('p, button')]
      .filter((element) => !element.closest('[style*="display: none"]'))
      .map((element) => element.textContent)
      .join(' ');
  const open = (view: ReturnType<typeof plain>) => act(() => navigation.actions.open(view.link()));
  const retry = () => act(async () => container.querySelector('button')?.click());
  return { ...navigation, container, visible, open, retry };
}

test('a view’s code that failed to load is loaded again when the user retries', async () => {
  const [late, other] = [plain(), plain()];
  let attempts = 0;
  const reload = vi.spyOn(location, 'reload').mockReturnValue();
  const { visible, open, retry, errors } = await windowWith(
    { 'late/views/workspace': late, 'other/views/workspace': other },
    {
      'late/views/workspace/view': async () => {
        if (++attempts < 3) throw new TypeError('offline');
        return { default: () => <p>Here</p> };
      },
      'other/views/workspace/view': async () => ({ default: () => <p>Other</p> }),
    },
  );
  await open(late);
  expect([visible(), errors]).toEqual(['This view failed to load. Retry', ['late chunk_load: offline']]);
  await open(other);
  expect(visible()).toBe('Other');
  await open(late);
  await retry();
  expect([visible(), attempts]).toEqual(['This view failed to load. Retry', 2]);
  // The file may no longer exist, and a reloaded page would ask for its new version.
  expect(reload).toHaveBeenCalledOnce();
  await retry();
  expect([visible(), attempts]).toEqual(['Here', 3]);
  expect(reload).toHaveBeenCalledOnce();
});

const gone = lazyComponent<{ Home(): null }>(() => Promise.reject(new TypeError('not found')), 'home');
test.each([
  ['whose code is gone', 1, gone.component((module) => module.Home)],
  [
    'that also fails when it is tried again',
    2,
    () => {
      throw new Error('broken');
    },
  ],
])('retrying a home view %s reloads the window', async (_, presses, Broken) => {
  vi.spyOn(console, 'error').mockReturnValue();
  const reload = vi.spyOn(location, 'reload').mockReturnValue();
  const { container } = await mount(
    <NavigationProvider runtime={navigationOf({}).runtime}>
      <HomeSurface Home={Broken} />
    </NavigationProvider>,
  );
  for (let press = 1; press <= presses; press++) {
    expect(reload).not.toHaveBeenCalled();
    await act(async () => container.querySelector('button')!.click());
  }
  expect(reload).toHaveBeenCalledOnce();
});

test('a layout stays mounted when another view opens in it, even if that view fails', async () => {
  const [settings, usage, broken] = [plain(), plain(), plain()];
  const View = ({ link }: EntrypointViewProps) => <p>{link.entrypointId}</p>;
  const Layout = ({ activeChild, children }: EntrypointLayoutProps) => (
    <div>
      <p>{`Layout ${useMountNumber()} of ${activeChild?.link().entrypointId ?? 'all'}`}</p>
      {children}
    </div>
  );
  const { visible, open, container, actions } = await windowWith(
    {
      'settings/views/workspace': settings,
      'settings/views/workspace/usage': usage,
      'settings/views/workspace/broken': broken,
    },
    {
      'settings/views/workspace/layout': async () => ({ default: Layout }),
      'settings/views/workspace/view': async () => ({ default: View }),
      'settings/views/workspace/usage/view': async () => ({ default: View }),
      'settings/views/workspace/broken/view': async () => ({
        default() {
          throw new Error('drawn wrongly');
        },
      }),
    },
  );
  expect(visible()).toBe('Home');
  await open(settings);
  expect(visible()).toBe(`Layout ${mounts} of all settings`);
  const number = mounts;
  await open(usage);
  expect(visible()).toBe(`Layout ${number} of settings/usage settings/usage`);
  await open(broken);
  expect(visible()).toBe(`Layout ${number} of settings/broken This view failed to load. Retry`);
  await act(async () => actions.pop('workspace'));
  expect([visible(), container.querySelector('section')]).toEqual(['Home', null]);
});

test('inactive tabs keep their state, except the oldest ones', async () => {
  const board = declareEntrypoint({ tileset: 'route' });
  const pages = declareEntrypoint({ tileset: true, params: rpcNumber() });
  const Board = ({ link }: EntrypointViewProps) => {
    const tilesets = useTilesets();
    const panes = useStore(tilesets.reader.row(tilesets.idOf(link)!))?.layout.panes;
    return panes?.kind === 'pane'
      ? panes.tabs.map((tab, at) => <TileView key={linkKey(tab)} link={tab} active={at === panes.active} />)
      : null;
  };
  const Page = ({ link }: EntrypointViewProps<number>) => (
    <p>{`${link.params} mounted ${useMountNumber()}`}</p>
  );
  const { visible, actions, tilesets, container } = await windowWith(
    { 'board/views/workspace': board, 'page/views/workspace': pages },
    {
      'board/views/workspace/view': async () => ({ default: Board }),
      'page/views/workspace/view': async () => ({ default: Page }),
    },
  );
  await act(async () => tilesets!.createTilesetAt(board.link(), pages.link(0)));
  const first = visible();
  for (let page = 1; page <= 8; page++) await act(() => actions.open(pages.link(page)));
  await act(() => actions.open(pages.link(0)));
  expect(visible()).toBe(first);
  await act(() => actions.open(pages.link(9)));
  expect([visible(), container.querySelectorAll('p').length]).toEqual([`9 mounted ${mounts}`, 10]);
});

test('a surface keeps the state of views the user has left, until they are closed', async () => {
  const [a, b] = [plain(), plain()];
  const View = ({ link }: EntrypointViewProps) => <p>{`${link.entrypointId} ${useMountNumber()}`}</p>;
  const { visible, open, actions } = await windowWith(
    { 'a/views/workspace': a, 'b/views/workspace': b },
    {
      'a/views/workspace/view': async () => ({ default: View }),
      'b/views/workspace/view': async () => ({ default: View }),
    },
    declareSurfaces({ workspace: 'stack' }, { keep: { workspace: 1 } }),
  );
  await open(a);
  const first = visible();
  await open(b);
  expect(visible()).toBe(`b ${mounts}`);
  await open(a);
  expect(visible()).toBe(first);
  await act(async () => actions.pop('workspace'));
  await open(a);
  expect([visible(), first === visible()]).toEqual([`a ${mounts}`, false]);
});
