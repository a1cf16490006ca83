import { TambDomainError } from '../../../../foundation/errors/domainError.ts';
import { AiMethods } from '../../../../proto/duzaziru/v1/ai_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import { type BotClientDeps, botClient } from '../../clients/botClient.ts';

export class ImageModelRestrictedError extends TambDomainError {
  override name = 'ImageModelRestrictedError';
}

export class ImageGenerationError extends TambDomainError {
  override name = 'ImageGenerationError';
  readonly statusCode: number | undefined;
  readonly contentSafetyBlocked: boolean;

  constructor(message: string, cause: { providerStatusCode?: number; contentSafetyBlocked?: boolean } = {}) {
    super(message);
    this.statusCode = cause.providerStatusCode;
    this.contentSafetyBlocked = cause.contentSafetyBlocked ?? false;
  }
}

const ImageService = serviceOf('duzaziru.v1.AiService', AiMethods);
const TIMEOUT_MS = 120_000;

export function createImageGenerator(
  deps: BotClientDeps,
  model: { modelId: string; maxMode?: boolean; aspectRatio?: string },
) {
  const { service, callOptions } = botClient(ImageService, deps, TIMEOUT_MS);
  return async (description: string, referenceImages: { data: string; mimeType: string }[] = []) => {
    const { result } = await service().runGenerateImage(
      { ...model, description, referenceImages },
      callOptions,
    );
    if (result.case === 'success')
      return { imageData: result.value.imageData, mimeType: result.value.mimeType };
    if (result.case !== 'error') throw new ImageGenerationError('Image generation returned no result.');
    if (result.value.modelRestricted) throw new ImageModelRestrictedError(result.value.error);
    throw new ImageGenerationError(result.value.error, result.value);
  };
}
