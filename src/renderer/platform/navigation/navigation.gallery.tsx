import './navigation.gallery.css';
import { useEffect, useState } from 'react';
import { rpcObject, rpcString } from '../../../foundation/validate/rpcValidator.ts';
import type { GallerySection } from '../gallery/gallerySection.ts';
import { KitOverlayLayerRoot } from '../overlays/overlayLayer.tsx';
import { useStore } from '../stores/useStoreSelector.ts';
import { Button } from '../ui-kit/buttons/Button.tsx';
import { Dialog } from '../ui-kit/dialog/Dialog.tsx';
import { TextInput } from '../ui-kit/fields/TextInput.tsx';
import type { EntrypointViewProps } from './catalog/entrypoint.ts';
import { createNavigationApp } from './createNavigationApp.ts';
import { declareEntrypoint } from './declareEntrypoint.ts';
import { linkKey } from './entrypointLink.ts';
import { createTilesets } from './tilesets/createTilesets.ts';
import type { PaneNode } from './tilesets/paneTree.ts';
import { tilesetParams } from './tilesets/tilesetParams.ts';
import { HomeSurface } from './views/HomeSurface.tsx';
import { NavigationProvider, useNavigation, useNavigationView } from './views/NavigationProvider.tsx';
import { OverlaySurface } from './views/OverlaySurface.tsx';
import { TileView } from './tilesets/TileView.tsx';
import { useTilesets } from './tilesets/useTilesets.ts';

const board = declareEntrypoint({
  tileset: { history: 'push', reopen: { max: 5 } },
  params: tilesetParams,
});
const note = declareEntrypoint({ tileset: true, params: rpcObject({ name: rpcString() }) });
const broken = declareEntrypoint({ tileset: true });
const unloadable = declareEntrypoint();
const about = declareEntrypoint();

let missingCode = 1;
const files = {
  'board/views/workspace/entrypoint': { default: board },
  'board/views/workspace/view': async () => ({ default: Board }),
  'note/views/workspace/entrypoint': { default: note },
  'note/views/workspace/view': async () => ({ default: Note }),
  'broken/views/workspace/entrypoint': { default: broken },
  'broken/views/workspace/view': async () => ({ default: Broken }),
  'unloadable/views/overlay/entrypoint': { default: unloadable },
  'unloadable/views/overlay/view': async () => {
    if (missingCode-- > 0) throw new TypeError('The code of this view is missing once');
    return { default: About };
  },
  'about/views/overlay/entrypoint': { default: about },
  'about/views/overlay/view': async () => ({ default: About }),
};

const createApp = () => {
  const app = createNavigationApp(
    Object.entries(files).map(([path, module]) => ({ path: `${path}.ts`, module })),
    { navigation: { createTilesets } },
  );
  void app.runtime.actions.restore(JSON.parse(sessionStorage.getItem('navigation-gallery') ?? 'null'));
  return app;
};

function Content() {
  const [{ runtime }] = useState(createApp);
  useEffect(
    () =>
      runtime.store.subscribe(() =>
        sessionStorage.setItem('navigation-gallery', JSON.stringify(runtime.actions.saved())),
      ),
    [runtime],
  );
  return (
    <KitOverlayLayerRoot>
      <NavigationProvider runtime={runtime}>
        <Bar />
        <div className="tamb-navigation-gallery">
          <HomeSurface Home={Home} transition={{}} />
          <OverlaySurface />
        </div>
      </NavigationProvider>
    </KitOverlayLayerRoot>
  );
}

const section: GallerySection = { group: 'Navigation', title: 'Views, tabs and history', Content };
export default section;

function Bar() {
  const { open, back, forward } = useNavigation();
  const { canGoBack, canGoForward } = useNavigationView();
  const tilesets = useTilesets();
  const [tulips, roses] = [note.link({ name: 'Tulips' }), note.link({ name: 'Roses' })];
  return (
    <nav className="tamb-navigation-gallery__bar">
      <Button disabled={!canGoBack} onClick={() => void back()}>
        Back
      </Button>
      <Button disabled={!canGoForward} onClick={() => void forward()}>
        Forward
      </Button>
      <Button onClick={() => tilesets.createTilesetAt(board.link(), tulips) || void open(tulips)}>
        Tulips
      </Button>
      <Button onClick={() => void open(roses)}>Roses</Button>
      <Button onClick={() => void open(roses, { disposition: 'side' })}>Roses beside</Button>
      <Button onClick={() => void open(broken.link())}>Broken</Button>
      <Button onClick={() => (weather.isBad = false)}>Mend</Button>
      <Button onClick={() => void open(about.link())}>About</Button>
      <Button onClick={() => void open(unloadable.link())}>Missing code</Button>
      <Button onClick={() => tilesets.reopenClosedTab()}>Reopen</Button>
    </nav>
  );
}

const Home = () => (
  <div className="tamb-navigation-gallery__view">
    <h4>Home</h4>
    <TextInput aria-label="Stays as it is" placeholder="Write here, then go and come back" />
  </div>
);

function Board({ link }: EntrypointViewProps) {
  const tilesets = useTilesets();
  const row = useStore(tilesets.reader.row(tilesets.idOf(link) ?? ''));
  return row && <Panes node={row.layout.panes} tilesetId={row.layout.id} />;
}

function Panes({ node, tilesetId }: { node: PaneNode; tilesetId: string }) {
  const tilesets = useTilesets();
  if (node.kind === 'split')
    return (
      <div className="tamb-navigation-gallery__panes" data-direction={node.direction}>
        {node.children.map((child, at) => (
          <Panes key={at === 0 ? 'first' : 'second'} node={child} tilesetId={tilesetId} />
        ))}
      </div>
    );
  const placeOf = (index: number) => ({ tilesetId, paneId: node.id, index });
  return (
    <div className="tamb-navigation-gallery__pane">
      <div role="tablist">
        {node.tabs.map((tab, index) => (
          <button
            key={linkKey(tab)}
            type="button"
            role="tab"
            aria-selected={index === node.active}
            onClick={() => tilesets.activateTab(placeOf(index))}
            onAuxClick={() => tilesets.closeTab(placeOf(index))}
          >
            {note.is(tab) ? tab.params?.name : tab.entrypointId}
          </button>
        ))}
      </div>
      {node.tabs.map((tab, index) => (
        <TileView key={linkKey(tab)} link={tab} active={index === node.active} />
      ))}
    </div>
  );
}

const Note = ({ link }: EntrypointViewProps<{ name: string }>) => (
  <div className="tamb-navigation-gallery__view">
    <h4>{link.params?.name}</h4>
    <TextInput aria-label={`About ${link.params?.name}`} />
  </div>
);

const weather = { isBad: true };

function Broken() {
  if (weather.isBad) throw new RangeError('This view fails in bad weather');
  return <p className="tamb-navigation-gallery__view">It works now.</p>;
}

function About() {
  const { pop } = useNavigation();
  return (
    <Dialog.Root open size="sm" onOpenChange={(isOpen) => !isOpen && pop('overlay')}>
      <Dialog.Header>
        <Dialog.Title>About the garden</Dialog.Title>
        <Dialog.Close />
      </Dialog.Header>
      <Dialog.Content>It lies behind the house.</Dialog.Content>
    </Dialog.Root>
  );
}
