import type { ComposerFeatures } from '../../chat/composer/composerFeatures.ts';
import type { Client } from '../../client/client.ts';

/** What the composer gets from features that lie above the chat. */
export const createComposerFeatures = (_client: Client): ComposerFeatures => ({});
