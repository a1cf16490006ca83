import { BOT_CONTENT_REFUSALS, type BotSecret } from '../../../contracts/host/botContents.ts';
import { type OrvoBotSecret, VaultMethods } from '../../../proto/duzaziru/v1/vault_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { ignoreNotFound } from '../../accounts/backend/connectErrors.ts';
import { type BotClientDeps, botClient, requireField } from '../clients/botClient.ts';
import { withRefusalCode } from '../clients/refusals.ts';

const SecretsService = serviceOf('duzaziru.v1.OrvoBotService', VaultMethods);

const guarded = withRefusalCode(BOT_CONTENT_REFUSALS.secret);

const secretOf = ({ name, description, createdAtMs, updatedAtMs }: OrvoBotSecret): BotSecret => ({
  name,
  description,
  createdAtMs: Number(createdAtMs),
  updatedAtMs: Number(updatedAtMs),
});

/** What the programs of a Bot on the server may use. A value is written, never read back. */
export function createSecretsClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(SecretsService, deps);
  return {
    list: async (serverId: string) =>
      (await service().listOrvoBotSecrets({ id: serverId }, callOptions)).secrets.map(secretOf),
    async put(serverId: string, given: { name: string; description: string; value: string }) {
      const { secret } = await guarded(service().putOrvoBotSecret({ id: serverId, ...given }, callOptions));
      return secretOf(requireField('PutOrvoBotSecret', 'secret', secret));
    },
    async remove({ serverId, name }: { serverId: string; name: string }) {
      await guarded(ignoreNotFound(service().deleteOrvoBotSecret({ id: serverId, name }, callOptions)));
    },
  };
}
