import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import {
  type CredentialMintReadiness,
  type CredentialsState,
  ONE_PASSWORD_REFUSED,
  type VaultMovePreview,
  type VaultMoveResult,
} from '../../../contracts/host/onePassword.ts';
import { EdgeCallFailure } from '../../../foundation/edge/edgeCallFailure.ts';
import type { OnePasswordBackend } from './backend.ts';
import type { LocalProgram } from './localProgram.ts';

type MoveWish = ArgsOf<'moveCredentialVaultItem'>;

interface ServiceAccountsDeps {
  /** Good for the account that is signed in now, and for no other. */
  backendOfAccount(): OnePasswordBackend;
  program: LocalProgram;
}

/** The former way to 1Password: a service account with a vault of its own, which the user's programs can make. */
export function createServiceAccounts({ backendOfAccount, program }: ServiceAccountsDeps) {
  /** Where the items of a former vault go: to the vault of the connection that took its place. */
  async function moveOf(connectionId: string) {
    const { previousVaults, connections } = await backendOfAccount().getState();
    const from = previousVaults.find((vault) => vault.connectionId === connectionId);
    const to = connections.find(({ accountUuid }) => accountUuid === from?.accountUuid) ?? connections[0];
    if (!from || !to)
      throw new EdgeCallFailure({ code: ONE_PASSWORD_REFUSED, detail: 'This vault is no longer there.' });
    return { from, to };
  }

  async function moveNow({ connectionId, itemId }: MoveWish): Promise<VaultMoveResult> {
    try {
      const { from, to } = await moveOf(connectionId);
      await program.moveItem(itemId, {
        accountUuid: from.accountUuid,
        from: from.vaultId,
        to: to.vaultId,
      });
      return { ok: true };
    } catch (error) {
      if (error instanceof EdgeCallFailure) return { ok: false, message: error.detail };
      throw error;
    }
  }
  /** Moves under way, by item. */
  const moving = new Map<string, Promise<VaultMoveResult>>();

  return {
    async readiness(): Promise<CredentialMintReadiness> {
      const { usesPreviousIntegration } = await backendOfAccount().getState();
      if (!usesPreviousIntegration) return { mode: 'none' };
      const accounts = await program.accounts();
      return accounts.length > 0 ? { mode: 'app', accounts } : { mode: 'token' };
    },

    async mint(wish: ArgsOf<'startCredentialMint'>): Promise<CredentialsState> {
      const backend = backendOfAccount();
      const { connectionId = '' } = wish;
      if ('serviceAccountToken' in wish) {
        const { serviceAccountToken } = wish;
        const { mintTicket } = await backend.beginConnection({ connectionId, serviceAccountToken });
        return backend.completeConnection({ mintTicket, serviceAccountToken });
      }
      const { accountUuid, vaultName, accountEmail, accountUrl } = wish;
      const vaultId = await program.vaultNamed(vaultName, accountUuid);
      const begun = await backend.beginConnection({ connectionId, vaultId });
      const serviceAccountToken = await program.createToken({
        accountUuid,
        vaultId,
        lastsSeconds: Number(begun.providerExpiresInSeconds),
      });
      return backend.completeConnection({
        mintTicket: begun.mintTicket,
        serviceAccountToken,
        accountUuid,
        ...(accountEmail && { accountEmail }),
        ...(accountUrl && { accountUrl }),
      });
    },

    async previewMove(connectionId: string): Promise<VaultMovePreview> {
      const { from, to } = await moveOf(connectionId);
      const accounts = await program.accounts();
      if (!accounts.some(({ accountUuid }) => accountUuid === from.accountUuid)) return null;
      return { items: await program.items(from), destinationVaultName: to.vaultName };
    },

    /**
     * A user who leaves the page during a move and comes back can begin another, which joins the first: 1Password
     * copies an item before it removes the old one, so a second move would leave two.
     */
    moveItem(wish: MoveWish): Promise<VaultMoveResult> {
      const { itemId } = wish;
      const move = moving.get(itemId) ?? moveNow(wish).finally(() => moving.delete(itemId));
      moving.set(itemId, move);
      return move;
    },
  };
}
