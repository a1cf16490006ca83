import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { connectorKeyOf } from '../../client/integrations/mcp/connectorKeys.ts';
import { signInLine } from '../../client/integrations/mcp/signInTexts.ts';
import { useClient } from '../../client/useClient.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { signInProblemText } from '../listeners/signInProblemText.ts';

export interface SignInState {
  text: string;
  /** The sign-in goes on in the browser. Otherwise, it has ended without connecting anything. */
  isWaiting: boolean;
}

/** How the last sign-in of an account stands, for as long as there is something to say about it. */
export function useSignInState(row: McpServerSummary | undefined): SignInState | null {
  const texts = useTexts();
  const { connectorSignIns, listenerIntegrations } = useClient();
  const signIn = useStoreSelector(connectorSignIns.snapshots, (all) => row && all.get(connectorKeyOf(row)));
  const ofCodeHost = useStoreSelector(listenerIntegrations.signIns, (all) =>
    all.get(row?.mivrenScmProvider ?? ''),
  );
  if (!row || row.status === 'connected') return null;
  if (signIn) return { text: signInLine(signIn, texts), isWaiting: signIn.status === 'waiting' };
  if (!ofCodeHost) return null;
  return ofCodeHost === 'waiting' || ofCodeHost === 'timedOut'
    ? { text: signInLine({ status: ofCodeHost }, texts), isWaiting: ofCodeHost === 'waiting' }
    : { text: signInProblemText(ofCodeHost, row.name, texts), isWaiting: false };
}
