import { createContext, type ReactNode, useEffect, useState } from 'react';
import { useClient } from '../client/useClient.tsx';
import { lazyModule } from '../platform/lazyModule.tsx';
import { useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { useRequiredContext } from '../platform/ui-kit/state/requiredContext.ts';
import type { Attachment } from './attachment.ts';
import type { LightboxProps } from './lightbox/Lightbox.tsx';
import { InRoomContext } from './mediaAccess.ts';

const Lightbox = lazyModule(() => import('./lightbox/Lightbox.tsx')).component<LightboxProps>(
  (module) => module.Lightbox,
);

interface Showing {
  items: readonly Attachment[];
  startIndex: number;
}

const OpenLightboxContext = createContext<((showing: Showing) => void) | null>(null);

export const useOpenLightbox = () => useRequiredContext(OpenLightboxContext, 'A media tile', 'MediaSurface');

export interface MediaSurfaceProps {
  inRoom: boolean;
  /** Draws what was written about a picture. File names stay as they are. */
  renderCaption?: (caption: string) => ReactNode;
  children: ReactNode;
}

/** Wrap it around whatever shows tiles. It holds the lightbox, since the row that opened it may be unmounted. */
export function MediaSurface({ inRoom, renderCaption, children }: MediaSurfaceProps) {
  const { desktopWindow, selection } = useClient();
  const [showing, setShowing] = useState<Showing | null>(null);
  const agentId = useStoreSelector(selection.snapshots, ({ currentAgentId }) => currentAgentId);
  // The lightbox closes with its chat, which may have been deleted on another device.
  useEffect(() => () => setShowing(null), [agentId]);
  // A press on a notification is meant to show that chat.
  useEffect(() => desktopWindow.subscribeFocusAgent(() => setShowing(null)), [desktopWindow]);
  return (
    <InRoomContext value={inRoom}>
      <OpenLightboxContext value={setShowing}>{children}</OpenLightboxContext>
      {showing && (
        <Lightbox
          isOpen
          autoPlay
          startIndex={showing.startIndex}
          sources={showing.items.map(({ source }) => source)}
          captions={showing.items.map(({ alt, name }) => alt || name)}
          downloadNames={showing.items.map(({ name }) => name)}
          renderCaption={(caption) =>
            showing.items.some(({ alt }) => alt === caption) ? renderCaption?.(caption) : null
          }
          onClose={() => setShowing(null)}
        />
      )}
    </InRoomContext>
  );
}
