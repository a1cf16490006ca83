import '../theme/reset.css';
import { Dialog } from '@base-ui/react/dialog';
import { useCallback, useEffect, useRef, useState } from 'react';
import type { GallerySection } from '../gallery/gallerySection.ts';
import { Button } from '../ui-kit/Button.tsx';
import { positionAnchoredPopup } from './anchoredPopup.ts';
import { KitAnnouncer } from './announcer.tsx';
import { announce } from './announcements.ts';
import { createFloatingLayer, listHeightProperty } from './floatingList.ts';
import './overlays.gallery.css';
import { KitOverlayLayerRoot, usePortalContainer } from './overlayLayer.tsx';
import { useOpenSurface } from './openSurfaces.ts';
import { shellCovers } from './shellCovers.ts';
import { useShellRegion } from './shellRegion.ts';
import { useLayer } from './useLayer.ts';

const section: GallerySection = {
  group: 'Floating',
  title: 'Covered regions and anchored popups',
  Content: () => (
    <KitOverlayLayerRoot>
      <div className="tamb-overlays-gallery">
        <Region name="sidebar" />
        <main>
          <CoverSwitch />
          <ModalDialog />
          <Button onClick={() => announce('Three new messages')}>Announce</Button>
          <SuggestionField />
        </main>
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
  useEffect(() => (isCovering ? shellCovers.cover({ surface: 'switch', regions }) : undefined), [isCovering]);
  return (
    <Button variant={isCovering ? 'primary' : 'secondary'} onClick={() => setIsCovering(!isCovering)}>
      {isCovering ? 'Uncover' : 'Cover both sides'}
    </Button>
  );
}

function ModalDialog() {
  const [isOpen, setIsOpen] = useState(false);
  const container = usePortalContainer();
  const surface = useOpenSurface(isOpen);
  const layer = useLayer('popover', isOpen);
  const attach = useCallback(
    (popup: HTMLElement | null) => {
      if (!popup) return;
      const releases = [surface(popup), shellCovers.cover({ surface: 'dialog', regions })];
      return () => {
        for (const release of releases) release?.();
      };
    },
    [surface],
  );
  return (
    <Dialog.Root open={isOpen} onOpenChange={setIsOpen}>
      <Dialog.Trigger render={<Button />}>Open a dialog</Dialog.Trigger>
      <Dialog.Portal container={container ?? undefined}>
        <Dialog.Popup ref={attach} className="tamb-overlays-gallery__popup" style={layer.style}>
          <Dialog.Title>Delete this chat?</Dialog.Title>
          <Dialog.Close render={<Button variant="primary" />}>Delete</Dialog.Close>
          <Dialog.Close render={<Button />}>Keep</Dialog.Close>
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}

/** A list that an editor would draw under the caret. */
function SuggestionField() {
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    const input = field.current!;
    const list = document.createElement('ul');
    list.className = 'tamb-overlays-gallery__popup';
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
      <div ref={popup} className="tamb-overlays-gallery__popup">
        Add to chat
      </div>
    </div>
  );
}
