import { type ReactNode, useRef, useState } from 'react';
import { useClient } from '../../../client/useClient.tsx';
import { captureImageFlight, fadeOut } from './imageFlight.ts';
import { PhotoOverlay } from './PhotoOverlay.tsx';
import { useCommitWaiter } from './useCommitWaiter.ts';

export interface EnlargedPhoto {
  /** Opens the photo that the hero shows. While an earlier one still flies, nothing happens. */
  enlarge(): void;
  overlay: ReactNode;
}

interface EnlargedPhotoOptions {
  agentId: string;
  photos: readonly string[];
  /** The photo that the hero shows. */
  index: number;
  name: string;
  /** The element of the hero's picture. */
  heroOf(): HTMLImageElement | null;
  onShow(index: number): void;
}

export function useEnlargedPhoto({
  agentId,
  photos,
  index,
  name,
  heroOf,
  onShow,
}: EnlargedPhotoOptions): EnlargedPhoto {
  const { reports } = useClient();
  /** The shape of the photo that was enlarged first. Null while none is. */
  const [aspectRatio, setAspectRatio] = useState<number | null>(null);
  const isFlying = useRef(false);
  const nextCommit = useCommitWaiter();

  const enlarged = () => document.querySelector('[data-enlarged-photo]');
  const onLanded = () => {
    isFlying.current = false;
  };

  async function open() {
    const hero = heroOf();
    if (aspectRatio !== null || isFlying.current || photos[index] === undefined || !hero) return;
    isFlying.current = true;
    // A hero that hasn't loaded has no shape to fly from.
    await hero.decode().catch(() => {});
    if (!hero.naturalWidth) return onLanded();
    reports.reportShoppingCardAction({ action: 'photo_enlarged', surface: 'stage', agentId });
    const flight = captureImageFlight(hero);
    setAspectRatio(hero.naturalWidth / hero.naturalHeight);
    await nextCommit();
    // The dialog's content comes in a commit of its own.
    if (!enlarged()) await new Promise(requestAnimationFrame);
    if (flight) flight.land(enlarged(), { isClosing: false, onLanded });
    else onLanded();
  }

  async function close() {
    if (isFlying.current) return;
    isFlying.current = true;
    const flight = captureImageFlight(enlarged());
    if (!flight) await new Promise<void>((resolve) => fadeOut(enlarged(), resolve));
    setAspectRatio(null);
    await nextCommit();
    if (flight) flight.land(heroOf(), { isClosing: true, onLanded });
    else onLanded();
  }

  return {
    enlarge: () => void open(),
    overlay: aspectRatio !== null && (
      <PhotoOverlay {...{ photos, index, name, aspectRatio, onShow }} onClose={() => void close()} />
    ),
  };
}
