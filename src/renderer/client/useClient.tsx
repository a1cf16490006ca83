import { createContext, type ReactNode, useMemo } from 'react';
import { useRequiredContext } from '../platform/ui-kit/state/requiredContext.ts';
import type { Client } from './client.ts';
import { type ReadEnvironment, ReadEnvironmentContext } from './reads/readEnvironment.ts';

const ClientContext = createContext<Client | null>(null);

export const useClient = (): Client => useRequiredContext(ClientContext, 'This screen', 'TambClientProvider');

export interface TambClientProviderProps {
  client: Client;
  /** Draws what shows in place of a value that is still being read, or can't be. */
  readStatus?: ReadEnvironment['ReadStatus'];
  overrides?: ReadEnvironment['overrides'];
  rereading?: ReadEnvironment['rereading'];
  isBoxParked?: ReadEnvironment['isBoxParked'];
  children: ReactNode;
}

/** Gives the client to every screen below. */
export function TambClientProvider(props: TambClientProviderProps): ReactNode {
  const {
    client,
    readStatus = null,
    overrides = null,
    rereading = null,
    isBoxParked = null,
    children,
  } = props;
  const reads = useMemo(
    () => ({ ReadStatus: readStatus, overrides, rereading, isBoxParked }),
    [readStatus, overrides, rereading, isBoxParked],
  );
  return (
    <ClientContext value={client}>
      <ReadEnvironmentContext value={reads}>{children}</ReadEnvironmentContext>
    </ClientContext>
  );
}
