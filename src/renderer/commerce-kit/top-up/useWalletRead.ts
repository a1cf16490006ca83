import type { PrepaidWallet } from '../../client/credits/prepaid.ts';
import { usePrepaidWallet } from '../wallet/usePrepaidWallet.ts';

export type WalletRead =
  | { kind: 'ready'; wallet: PrepaidWallet; isRevalidating: boolean; refresh(): Promise<void> }
  | { kind: 'error'; retry(): Promise<void> }
  | { kind: 'loading' };

export function useWalletRead(): WalletRead {
  const { status, wallet, isRevalidating, refresh } = usePrepaidWallet();
  if (wallet) return { kind: 'ready', wallet, isRevalidating, refresh };
  return status === 'error' ? { kind: 'error', retry: refresh } : { kind: 'loading' };
}
