import type { ImageMarkupFeature } from '../../chat/composer/composerFeatures.ts';
import { createImageMarkupStore } from '../../chat/composer/markup/markupStore.ts';
import type { Client } from '../../client/client.ts';
import { createMediaAccess } from '../../media/mediaAccess.ts';
import { resolveMediaSource } from '../../media/resolution/resolveMedia.ts';

/** The marks on a Bot's picture, which go to that Bot alone. */
export function createImageMarkup(client: Client): ImageMarkupFeature {
  const store = createImageMarkupStore();
  client.selection.snapshots.subscribe(() => {
    const scope = store.read().target?.scope;
    if (scope !== undefined && scope !== client.selection.readCurrentAgentId()) store.exit();
  });
  return {
    store,
    async loadImage({ scope, source }) {
      const isGroup = client.roster.snapshots.get().agentsById.get(scope)?.isGroup === true;
      const access = createMediaAccess(client, isGroup);
      const media = await resolveMediaSource(source, () => access.resolveMedia({ source }));
      return media.status === 'ready' && media.kind === 'image' ? (await fetch(media.src)).blob() : null;
    },
  };
}
