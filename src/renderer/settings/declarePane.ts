import { SETTINGS_ANCHORS, type SettingsAnchorId } from '../../foundation/deeplink/settingsAnchors.ts';
import { choice, flag, number } from '../../foundation/validate/namedValidators.ts';
import { rpcObject, rpcOptional, type RpcValidator } from '../../foundation/validate/rpcValidator.ts';
import type { Client } from '../client/client.ts';
import { declareEntrypoint, type EntrypointOptions } from '../platform/navigation/declareEntrypoint.ts';
import type { SettingsParams } from '../settings-rows/anchors.ts';

const anchor = choice(...(Object.keys(SETTINGS_ANCHORS) as SettingsAnchorId[]));

/** The setting to bring into view on the pane. */
export const focusSetting = rpcOptional(rpcObject({ anchor, arrival: number, isUnasked: rpcOptional(flag) }));

/** For a pane that has parameters beside `focusSetting`. */
export const declarePaneWith = <Params extends SettingsParams>(
  params: RpcValidator<Params>,
  options: Pick<EntrypointOptions, 'followsParams'> = {},
) =>
  declareEntrypoint<Params>({
    ...options,
    params,
    availability: ({ auth }: Client) => auth.snapshots.get().status.kind === 'logged-in',
  });

/** The default export of a pane's `entrypoint.ts`. */
export const declarePane = () => declarePaneWith<SettingsParams>(rpcObject({ focusSetting }));
