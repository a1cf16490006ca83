import type { ImageMarkupFeature } from '../../chat/composer/composerFeatures.ts';
import { createImageMarkupStore, type ImageMarkupStore } from '../../chat/composer/markup/markupStore.ts';
import { imageMarksKey, type MarkedImage } from '../../client/answers/imageMarks.ts';
import type { Client } from '../../client/client.ts';
import { createMediaAccess } from '../../media/mediaAccess.ts';
import { resolveMediaSource } from '../../media/resolution/resolveMedia.ts';

const noImages: readonly MarkedImage[] = [];

/** The marks on a Bot's pictures, which go to that Bot alone. */
export function createImageMarkup(client: Client): ImageMarkupFeature {
  const { localAnswers } = client;
  const stores = new Map<string, ImageMarkupStore>();
  return {
    storeFor(agentId) {
      const key = imageMarksKey(agentId);
      const store =
        stores.get(agentId) ??
        createImageMarkupStore({
          get: () => localAnswers.get('image-marks', key) ?? noImages,
          set: (images) =>
            localAnswers.recordAll(key, { 'image-marks': images.length > 0 ? images : undefined }),
          subscribe: localAnswers.subscribe,
        });
      stores.set(agentId, store);
      return store;
    },
    async loadImage({ scope, source }) {
      const isGroup = client.roster.snapshots.get().agentsById.get(scope)?.isGroup === true;
      const access = createMediaAccess(client, isGroup);
      const media = await resolveMediaSource(source, () => access.resolveMedia({ source }));
      return media.status === 'ready' && media.kind === 'image' ? (await fetch(media.src)).blob() : null;
    },
  };
}
