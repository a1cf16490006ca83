import { type ComponentProps, type ReactNode, useCallback, useState } from 'react';
import { createPortal } from 'react-dom';
import { findOverlayLayer } from '../../platform/overlays/overlayLayer.tsx';
import { useLayer } from '../../platform/overlays/useLayer.ts';
import './stage.css';

export interface ModalHost<Target> {
  isOpen: boolean;
  open(target: Target, anchor: Element): void;
  portal(render: (target: Target, close: () => void) => ReactNode): ReactNode;
}

/**
 * A modal that is opened from inside a dialog is drawn inside it: anywhere else, the dialog would shut it out. With the
 * overlay layer as its anchor, it lies above whatever is open.
 */
export function useModalHost<Target>(): ModalHost<Target> {
  const [opened, setOpened] = useState<{ target: Target; host: Element } | null>(null);
  const open = useCallback((target: Target, anchor: Element) => {
    const page = anchor === findOverlayLayer() ? anchor : anchor.ownerDocument.body;
    setOpened({ target, host: anchor.closest('[aria-modal="true"]') ?? page });
  }, []);
  // A caller that closes after an answer may do so late, when something else is open here.
  const close = useCallback(() => setOpened((now) => (now === opened ? null : now)), [opened]);

  return {
    isOpen: opened !== null,
    open,
    portal(render) {
      if (!opened) return null;
      const { target, host } = opened;
      const modal = render(target, close);
      const isInDialog = host.matches('[aria-modal="true"]');
      return createPortal(isInDialog ? modal : <BodyLayer>{modal}</BodyLayer>, host);
    },
  };
}

export function BodyLayer({ children, ...attributes }: Omit<ComponentProps<'div'>, 'style' | 'className'>) {
  const { style } = useLayer('popover', true);
  return (
    <div {...attributes} className="tamb-body-layer" style={style}>
      {children}
    </div>
  );
}
