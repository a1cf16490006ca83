import { Code } from '@connectrpc/connect';
import type { PublicBotTemplate } from '../../../contracts/host/botTemplates.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { MainEdgeHandlers } from '../../hostArea.ts';
import { requireField } from '../clients/botClient.ts';
import { fetchBotRecipe } from './fetchBotRecipe.ts';
import { buildTemplateExportPayload } from './templateExport.ts';
import { templateService } from './templateService.ts';

async function readPublicTemplate(access: BackendAccess, shareId: string): Promise<PublicBotTemplate> {
  const { service, callOptions } = templateService(access);
  try {
    const details = await service().getOrvoBotTemplateImportDetails({ shareId }, callOptions);
    const payload = buildTemplateExportPayload({
      template: requireField('GetOrvoBotTemplateImportDetails', 'template', details.template),
      recipe: await fetchBotRecipe(details.blobGetUrl),
      expectedActiveVersion: details.expectedActiveVersion,
      creatorName: details.creatorDisplayName,
    });
    return payload ? { kind: 'template', ...payload } : { kind: 'refused', reason: 'unusable' };
  } catch (error) {
    if (isConnectError(error, Code.NotFound)) return { kind: 'refused', reason: 'not-found' };
    if (isConnectError(error, Code.PermissionDenied)) return { kind: 'refused', reason: 'access-denied' };
    throw error;
  }
}

export const publicTemplateHandlers = (access: BackendAccess) =>
  ({
    getPublicBotTemplate: ({ shareId }) => readPublicTemplate(access, shareId),
  }) satisfies Partial<MainEdgeHandlers>;
