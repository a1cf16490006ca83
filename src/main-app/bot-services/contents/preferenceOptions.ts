import { ModelCatalogueMethods } from '../../../proto/duzaziru/v1/model_catalogue_pb.js';
import { serviceOf } from '../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../clients/botClient.ts';

const CatalogueService = serviceOf('duzaziru.v1.AiService', ModelCatalogueMethods);

/** The models that a Bot can be set to run on. */
export function createPreferenceOptionsClient(deps: BotClientDeps) {
  const { service, callOptions } = botClient(CatalogueService, deps);
  return { list: async () => ({ modelIds: (await service().availableModels({}, callOptions)).modelNames }) };
}
