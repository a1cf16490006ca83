import type { ImageMarkupFeature } from '../../chat/composer/composerFeatures.ts';
import {
  createImageMarkupStore,
  type ImageMarkupStore,
  type ImageTarget,
} from '../../chat/composer/markup/markupStore.ts';
import { imageMarksKey, type MarkedImage } from '../../client/answers/imageMarks.ts';
import type { Client } from '../../client/client.ts';
import { createMediaAccess } from '../../media/mediaAccess.ts';
import { resolveMediaSource } from '../../media/resolution/mediaCaches.ts';
import { createSentPictures } from './sentPictures.ts';

const noImages: readonly MarkedImage[] = [];

/** The marks on a Bot's pictures, which go to that Bot alone. */
export function createImageMarkup(client: Client): ImageMarkupFeature {
  const { localAnswers } = client;
  const sentPictures = createSentPictures(client.transcript);
  const stores = new Map<string, ImageMarkupStore>();

  function openStore(agentId: string): ImageMarkupStore {
    const key = imageMarksKey(agentId);
    const kept = {
      get: () => localAnswers.get('image-marks', key) ?? noImages,
      set: (images: readonly MarkedImage[]) =>
        localAnswers.recordAll(key, { 'image-marks': images.length > 0 ? images : undefined }),
      subscribe: localAnswers.subscribe,
    };
    const store = createImageMarkupStore(kept);
    const followPictures = () => {
      const images = kept.get();
      const moved = sentPictures.withNewPaths(agentId, images);
      if (moved !== images && !store.read().isSending) kept.set(moved);
    };
    return {
      ...store,
      enter(target: ImageTarget) {
        sentPictures.note(target);
        followPictures();
        const leave = store.enter(target);
        return () => {
          leave();
          followPictures();
        };
      },
    };
  }

  return {
    storeFor(agentId) {
      const store = stores.get(agentId) ?? openStore(agentId);
      stores.set(agentId, store);
      return store;
    },
    async loadImage(target) {
      const isGroup = client.roster.snapshots.get().agentsById.get(target.scope)?.isGroup === true;
      const access = createMediaAccess(client, isGroup);
      const source = sentPictures.pathOf(target);
      const media = await resolveMediaSource(source, () => access.resolveMedia({ source }));
      return media.status === 'ready' && media.kind === 'image' ? (await fetch(media.src)).blob() : null;
    },
  };
}
