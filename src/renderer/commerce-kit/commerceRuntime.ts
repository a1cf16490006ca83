import type { CommerceRuntime } from '../client/credits/prepaid.ts';
import { hardLimitWriteFromLimitCents, limitCentsFromHardLimit } from './wallet/hardLimit.ts';
import { mivrenSettingsFromReads, withMivrenOwnedSettings } from './wallet/ownedSettings.ts';
import { createPrepaidClient } from './wallet/prepaidClient.ts';
import { createQuavPrepaidEdge } from './wallet/serviceEdge.ts';

/** The parts of the kit that the page's stores load on first use. */
export const commerceRuntime: CommerceRuntime = {
  createQuavPrepaidEdge,
  withMivrenOwnedSettings,
  createPrepaidClient,
  mivrenSettingsFromReads,
  hardLimitWriteFromLimitCents,
  limitCentsFromHardLimit,
};
