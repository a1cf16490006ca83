import type { ComposerFeatures } from '../../chat/composer/composerFeatures.ts';
import { shownValue } from '../../../foundation/resources/readState.ts';
import { createComposerTarget } from '../../chat/composer/voice/composerTarget.ts';
import type { Client } from '../../client/client.ts';
import { isServerHosted } from '../../client/roster/agentRow.ts';
import { createCardPhotoScreen } from '../../commerce/vault/photo-screening/screenCardPhotos.ts';
import { connectorMenuSources } from '../../connectors/composerMenus.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { serviceClock } from '../../platform/timing/serviceClock.ts';
import { describeRoutineTrigger } from '../../routines/triggers/describeRoutineTrigger.ts';
import { viewpointAt } from '../../routines/useViewpoint.ts';
import { createImageMarkup } from './imageMarkup.ts';

/** What the composer gets from features that lie above the chat. */
export function createComposerFeatures(client: Client): ComposerFeatures {
  client.dictation.writeTo(createComposerTarget(client));
  return {
    dictation: client.dictation,
    imageMarkup: createImageMarkup(client),
    screenCardPhotos: createCardPhotoScreen(client),
    menuSourcesFor: connectorMenuSources(client),
    describeRoutine: (agentId, routine) =>
      describeRoutineTrigger(texts.get(), routine, {
        ...viewpointAt(serviceClock.now(), shownValue(client.timeZone.snapshots.get())),
        approximate: isServerHosted(client.roster.agentNow(agentId)),
      }),
  };
}
