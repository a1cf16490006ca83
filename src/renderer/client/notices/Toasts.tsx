import { createContext, type ReactNode, useCallback, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import { KitToast, type KitToastNotice } from '../../platform/app-kit/banner/KitToast.tsx';
import { usePortalContainer } from '../../platform/overlays/overlayLayer.tsx';
import { useLayer } from '../../platform/overlays/useLayer.ts';
import { useRequiredContext } from '../../platform/ui-kit/state/requiredContext.ts';
import './toasts.css';

export type ShowToast = (notice: Omit<KitToastNotice, 'action'>) => void;
/** Gives what takes the toast away before its time. */
type ShowOwnToast = (...about: Parameters<ShowToast>) => () => void;

export interface ToastEntry {
  /** Unique among the toasts that are shown. */
  key: string;
  notice: KitToastNotice;
  onDismiss(): void;
}

interface OwnToast {
  claimEpoch: number;
  notice: KitToastNotice;
  account: AbortSignal | undefined;
}

const ToastContext = createContext<ShowOwnToast | null>(null);

/** A new toast takes the place of the one before. */
export const useShowToast = (): ShowOwnToast => useRequiredContext(ToastContext, 'A toast', 'ToastProvider');

interface ToastProviderProps {
  /** Aborts when the signed-in account leaves, so that what was begun for it tells the next one nothing. */
  account?: AbortSignal;
  /** They stay until the caller no longer passes them. */
  pinned?: readonly ToastEntry[];
  children?: ReactNode;
}

export function ToastProvider({ account, pinned = [], children }: ToastProviderProps) {
  const [newest, setNewest] = useState<OwnToast | null>(null);
  const lastEpoch = useRef(0);
  const showToast = useCallback<ShowOwnToast>(
    ({ kind, text, description, emphasis }) => {
      if (account?.aborted) return () => {};
      const notice = { kind, text, ...withoutAbsent({ description, emphasis }) };
      // Never reused: a toast that took over the key of an expired one would have no time of its own.
      const toast = { claimEpoch: ++lastEpoch.current, notice, account };
      setNewest(toast);
      return () => setNewest((shown) => (shown === toast ? null : shown));
    },
    [account],
  );
  const own = newest?.account === account ? newest : null;
  // Its time may be up just as another toast replaces it, and that one stays.
  const dismissOwn = () => setNewest((shown) => (shown === own ? null : shown));

  const toasts = own
    ? [...pinned, { key: `app-${own.claimEpoch}`, notice: own.notice, onDismiss: dismissOwn }]
    : pinned;
  // A fresh stack claims a new level, above a dialog that has opened since the last toast.
  const stackKey = `${own?.claimEpoch ?? 0}:${pinned.map(({ key }) => key).join()}`;
  return (
    <ToastContext value={showToast}>
      {children}
      <ToastStack key={stackKey} toasts={toasts} />
    </ToastContext>
  );
}

function ToastStack({ toasts }: { toasts: readonly ToastEntry[] }) {
  const container = usePortalContainer();
  const layer = useLayer('popover', toasts.length > 0);
  if (toasts.length === 0 || layer.zIndex === null) return null;
  return createPortal(
    <div className="tamb-toast-stack" style={layer.style}>
      {toasts.map(({ key, notice, onDismiss }) => (
        <KitToast key={key} notice={notice} onDismiss={onDismiss} />
      ))}
    </div>,
    container ?? document.body,
  );
}
