import { SETTINGS_ANCHORS, type SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { choice, flag, number } from '../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional } from '../../foundation/validate/rpcValidator.ts';
import type { Client } from '../client/client.ts';
import { declareEntrypoint } from '../platform/navigation/declareEntrypoint.ts';
import type { SettingsParams } from '../settings-rows/anchors.ts';

const anchor = choice(...(Object.keys(SETTINGS_ANCHORS) as SettingsAnchorId[]));

/** The default export of a pane's `entrypoint.ts`. */
export const declarePane = () =>
  declareEntrypoint<SettingsParams>({
    params: rpcObject({
      focusSetting: rpcOptional(rpcObject({ anchor, arrival: number, isUnasked: rpcOptional(flag) })),
    }),
    availability: ({ auth }: Client) => auth.snapshots.get().status.kind === 'logged-in',
  });
