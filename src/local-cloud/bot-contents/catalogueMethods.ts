import { ModelCatalogueMethods } from '../../proto/duzaziru/v1/model_catalogue_pb.js';
import { backendMethods } from '../backend/methods.ts';

/** What every account can choose from. */
export const catalogueMethods = backendMethods('AiService', ModelCatalogueMethods, {
  availableModels: () => ({ modelNames: ['local-quick', 'local-thorough'] }),
});
