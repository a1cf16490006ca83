import { productImageSampleSourceOf } from '../../contracts/host/siteImageAddresses.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { FetchResource } from '../link-fetch/followRedirects.ts';
import { parseSafeLinkPreviewUrl } from '../link-fetch/publicUrl.ts';
import { imageResponse, statusResponse } from './imageResponse.ts';
import { fetchPreviewImageDataUrl } from './previewImage.ts';

const MOST_PRODUCT_IMAGE_BYTES = 3 * 1024 * 1024;

/** Gives the pages a shop's picture in a form whose pixels they may read. */
export const createProductImageRoute =
  (fetchResource: FetchResource) =>
  async (request: Request): Promise<Response> => {
    const source = productImageSampleSourceOf(request.url);
    if (source === null || !attemptSync(() => parseSafeLinkPreviewUrl(source)).ok) return statusResponse(400);
    try {
      const image = await fetchPreviewImageDataUrl(source, fetchResource, MOST_PRODUCT_IMAGE_BYTES);
      return imageResponse(image.kind === 'image' ? image.dataUrl : null);
    } catch (error) {
      reportDesktopEdgeFailure('link-preview', 'read', error);
      return statusResponse(500);
    }
  };
