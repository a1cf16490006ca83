import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { PaymentMethod } from '../../../contracts/host/methods/vault.ts';
import { ORVO_BOT_VAULT_REFUSED } from '../../../contracts/host/vault.ts';
import {
  type OrvoBotVaultCredential,
  OrvoBotVaultItemKind as Kind,
  VaultMethods,
} from '../../../proto/duzaziru/v1/vault_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { backendAccessForSlot } from '../../accounts/backend/accountClients.ts';
import {
  type BotClientDeps,
  BotProtocolError,
  botClient,
  requireField,
} from '../../bot-services/clients/botClient.ts';
import { withRefusalCode } from '../../bot-services/clients/refusals.ts';
import { createBackendCardPhotoReader } from './cardPhotoReader.ts';
import { credentialOf, loginImportOf, paymentMethodOf, wirePaymentMethodOf } from './vaultRecords.ts';

const VaultService = serviceOf('duzaziru.v1.OrvoBotService', VaultMethods);

const guarded = withRefusalCode(ORVO_BOT_VAULT_REFUSED);

const stored = async (
  procedure: string,
  call: Promise<{ credential?: OrvoBotVaultCredential | undefined }>,
) => credentialOf(requireField(procedure, 'credential', (await guarded(call)).credential));

/** The user's cards, logins and contacts, and the logins of a team Bot. Secrets go in and never come out. */
export function createVaultClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(VaultService, deps);
  // What was typed under one account must not land in the vault of the next.
  const serviceFor = (accountSlot: string) =>
    botClient(VaultService, { ...deps, access: backendAccessForSlot(deps.access, accountSlot) }).service();

  const list = async (request: { includeKinds: Kind[]; includeManaged?: boolean; agentId?: string }) =>
    (await guarded(service().listOrvoBotVaultCredentials(request, callOptions))).credentials.map(
      credentialOf,
    );
  const put = (login: ArgsOf<'putOrvoBotVaultCredential'> & { agentId?: string }) =>
    stored('PutOrvoBotVaultCredential', service().putOrvoBotVaultCredential(login, callOptions));
  const remove = async (item: { id: string; agentId?: string }) => {
    await guarded(service().deleteOrvoBotVaultCredential(item, callOptions));
  };

  return {
    ...createBackendCardPhotoReader(deps),
    list: () => list({ includeKinds: [Kind.LOGIN, Kind.CARD, Kind.CONTACT], includeManaged: true }),
    put,
    remove: (id: string) => remove({ id }),
    async createLogins({ logins, accountSlot }: ArgsOf<'createOrvoBotVaultLogins'>) {
      const call = serviceFor(accountSlot).batchCreateOrvoBotVaultCredentials({ logins }, callOptions);
      const { results } = await guarded(call);
      // Pages pair results with logins by their index.
      if (results.length !== logins.length)
        throw new BotProtocolError('BatchCreateOrvoBotVaultCredentials returned no result for each login');
      return results.map(loginImportOf);
    },
    createCard: ({ values, accountSlot }: ArgsOf<'createOrvoBotVaultCard'>) =>
      stored(
        'CreateOrvoBotVaultCard',
        serviceFor(accountSlot).createOrvoBotVaultCard({ values }, callOptions),
      ),
    updateCard: (card: ArgsOf<'updateOrvoBotVaultCard'>) =>
      stored('UpdateOrvoBotVaultCard', service().updateOrvoBotVaultCard(card, callOptions)),
    async putContact({
      id,
      title,
      contact: { email, more, ...address },
      notes,
    }: ArgsOf<'putOrvoBotVaultContact'>) {
      // The item is replaced as a whole, and pages don't know which address the user's orders go to.
      const wanted = { includeKinds: [Kind.CONTACT], includeManaged: true };
      const stored =
        id === ''
          ? []
          : (await guarded(service().listOrvoBotVaultCredentials(wanted, callOptions))).credentials;
      const defaultShipping = stored.find((one) => one.id === id)?.contact?.defaultShipping;
      const item = { id, title, kind: Kind.CONTACT, contact: { address, email, more, defaultShipping } };
      const reply = await guarded(service().putOrvoBotVaultItem({ item, notes }, callOptions));
      return credentialOf(requireField('PutOrvoBotVaultItem', 'item', reply.item));
    },

    listTeamBot: (serverId: string) => list({ includeKinds: [Kind.LOGIN], agentId: serverId }),
    putTeamBot: ({ serverId, ...login }: ArgsOf<'putTeamBotVaultLogin'>) =>
      put({ ...login, agentId: serverId }),
    removeTeamBot: ({ serverId, id }: ArgsOf<'deleteTeamBotVaultLogin'>) => remove({ id, agentId: serverId }),

    readDefaultPaymentMethod: async () =>
      paymentMethodOf((await guarded(service().getOrvoBotDefaultPaymentMethod({}, callOptions))).method),
    async writeDefaultPaymentMethod(method: PaymentMethod) {
      const call = service().setOrvoBotDefaultPaymentMethod(
        { method: wirePaymentMethodOf(method) },
        callOptions,
      );
      return paymentMethodOf((await guarded(call)).method);
    },
  };
}

export type OrvoBotVaultClient = ReturnType<typeof createVaultClient>;
