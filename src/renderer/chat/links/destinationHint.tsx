import { useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { realAddressOf } from '../../../foundation/model/links/webAddress.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import './destinationHint.css';

const slot = createCell<{ owner: symbol; url: string } | null>(null);

function release(owner: symbol): void {
  if (slot.get()?.owner === owner) slot.set(null);
}

/** Props for a link's element. Leaving one link never takes away the hint of the next. */
export function useDestinationHintHandlers(url: string | undefined) {
  const [owner] = useState(() => Symbol('link'));
  useEffect(() => () => release(owner), [owner]);
  const show = () => {
    if (url !== undefined) slot.set({ owner, url });
  };
  const hide = () => release(owner);
  return { onPointerEnter: show, onFocus: show, onPointerLeave: hide, onBlur: hide };
}

/** Tells where a link leads, in the window's corner. */
export function DestinationHintOverlay() {
  const url = useStore(slot)?.url;
  // The last address stays while the hint fades.
  const [shown, setShown] = useState('');
  if (url !== undefined && url !== shown) setShown(url);
  return createPortal(
    <div className="tamb-link-hover-preview" aria-hidden data-visible={url !== undefined || undefined}>
      <bdi dir="ltr">{realAddressOf(shown)}</bdi>
    </div>,
    document.body,
  );
}
