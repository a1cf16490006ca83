import type { ComposerFeatures } from '../../chat/composer/composerFeatures.ts';
import { createComposerTarget } from '../../chat/composer/voice/composerTarget.ts';
import type { Client } from '../../client/client.ts';
import { createCardPhotoScreen } from '../../commerce/vault/composer/screenCardPhotos.ts';
import { connectorMenuSources } from '../../connectors/composerMenus.ts';
import { createImageMarkup } from './imageMarkup.ts';

/** What the composer gets from features that lie above the chat. */
export function createComposerFeatures(client: Client): ComposerFeatures {
  client.dictation.writeTo(createComposerTarget(client));
  return {
    dictation: client.dictation,
    imageMarkup: createImageMarkup(client),
    screenCardPhotos: createCardPhotoScreen(client),
    menuSourcesFor: connectorMenuSources(client),
  };
}
