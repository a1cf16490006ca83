import '../theme/reset.css';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { GallerySection } from '../gallery/gallerySection.ts';
import { Button } from '../ui-kit/buttons/Button.tsx';
import { Dialog } from '../ui-kit/dialog/Dialog.tsx';
import { positionAnchoredPopup } from './anchoredPopup.ts';
import { KitAnnouncer } from './announcer.tsx';
import { announce } from './announcements.ts';
import { createFloatingLayer, listHeightProperty } from './floatingList.ts';
import './overlays.gallery.css';
import { KitOverlayLayerRoot } from './overlayLayer.tsx';
import { shellCovers } from './shellCovers.ts';
import { useShellRegion } from './shellRegion.ts';

const section: GallerySection = {
  group: 'Floating',
  title: 'Covered regions and anchored popups',
  Content: () => (
    <KitOverlayLayerRoot>
      <div className="tamb-overlays-gallery">
        <Region name="sidebar" />
        <section aria-label="chat">
          <CoverSwitch />
          <ModalDialog />
          <Button onClick={() => announce('Three new messages')}>Announce</Button>
          <SuggestionField />
        </section>
        <Region name="info-pane" />
        <ScrollingAnchor />
      </div>
      <KitAnnouncer />
    </KitOverlayLayerRoot>
  ),
};
export default section;

function Region({ name }: { name: string }) {
  return (
    <section {...useShellRegion(name)} aria-label={name}>
      <Button>{`${name} 1`}</Button>
      <input aria-label={`${name} field`} defaultValue="Text" />
      <Button>{`${name} 2`}</Button>
    </section>
  );
}

const regions = new Set(['sidebar', 'info-pane']);

function CoverSwitch() {
  const [isCovering, setIsCovering] = useState(false);
  // Covers both sides before the label says so, since a user who reads it may press Tab at once.
  useLayoutEffect(
    () => (isCovering ? shellCovers.cover({ surface: 'switch', regions }) : undefined),
    [isCovering],
  );
  return (
    <Button variant={isCovering ? 'primary' : 'secondary'} onClick={() => setIsCovering(!isCovering)}>
      {isCovering ? 'Uncover' : 'Cover both sides'}
    </Button>
  );
}

const coverBoth = (dialog: HTMLElement | null) =>
  dialog ? shellCovers.cover({ surface: 'dialog', regions }) : undefined;

const ModalDialog = () => (
  <Dialog.Root size="sm" ref={coverBoth} trigger={<Button>Open a dialog</Button>}>
    <Dialog.Header>
      <Dialog.Title>Both sides are covered</Dialog.Title>
      <Dialog.Description>Tab stays here, and nothing behind can be reached.</Dialog.Description>
      <Dialog.Close />
    </Dialog.Header>
    <Dialog.Actions>
      <Button>Stay</Button>
    </Dialog.Actions>
  </Dialog.Root>
);

/** A list that an editor would draw under the caret. */
function SuggestionField() {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    const input = field.current!;
    const list = document.createElement('ul');
    list.className = 'ui-floating tamb-overlays-gallery__popup';
    list.style.maxHeight = `var(${listHeightProperty})`;
    list.innerHTML = '<li>@Nora</li><li>@Nils</li><li>@Noah</li>';
    const layer = createFloatingLayer(list, { maxHeightPx: 300 });
    const show = () => {
      layer.setVisible(true);
      layer.reposition(() => input.getBoundingClientRect());
    };
    const hide = () => layer.setVisible(false);
    hide();
    input.addEventListener('focus', show);
    input.addEventListener('blur', hide);
    return () => {
      input.removeEventListener('focus', show);
      input.removeEventListener('blur', hide);
      layer.destroy();
    };
  }, []);
  return <input ref={field} aria-label="Mention" placeholder="@" />;
}

/** The popup goes with the marked words, until they have scrolled under the toolbar. */
function ScrollingAnchor() {
  const scroller = useRef<HTMLDivElement>(null);
  const anchor = useRef<HTMLElement>(null);
  const popup = useRef<HTMLDivElement>(null);
  useEffect(
    () =>
      positionAnchoredPopup(popup.current!, anchor.current!, {
        side: 'bottom-start',
        gapPx: 6,
        strategy: 'fixed',
        obscuredTopPx: 32,
        obscuredWithin: scroller.current!,
      }),
    [],
  );
  return (
    <div className="tamb-overlays-gallery__text">
      <header>Toolbar</header>
      <div ref={scroller} className="tamb-overlays-gallery__scroller">
        <p>
          The ferry to the island leaves at nine. Take the early one if you can:{' '}
          <mark ref={anchor}>the late one is often full</mark>, and the next leaves only in the afternoon.
          Bring water, since the shop by the pier opens late.
        </p>
      </div>
      <div ref={popup} className="ui-floating tamb-overlays-gallery__popup">
        Add to chat
      </div>
    </div>
  );
}
