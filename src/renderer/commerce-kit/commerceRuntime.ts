import type { CommerceRuntime } from '../client/credits/prepaid.ts';
import { hardLimitWriteFromLimitCents, limitCentsFromHardLimit } from './wallet/hardLimit.ts';
import { mivrenSettingsFromReads, withMivrenOwnedSettings } from './wallet/ownedSettings.ts';
import { createPrepaidClient } from './wallet/prepaidClient.ts';
import { createQuavPrepaidEdge } from './wallet/serviceEdge.ts';

/** What the page's stores get of the kit, on first use. */
export const commerceRuntime: CommerceRuntime = {
  createQuavPrepaidEdge,
  withMivrenOwnedSettings,
  createPrepaidClient,
  mivrenSettingsFromReads,
  hardLimitWriteFromLimitCents,
  limitCentsFromHardLimit,
};
