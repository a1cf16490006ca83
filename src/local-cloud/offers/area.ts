import type { CloudArea, CloudParts } from '../parts.ts';
import { referralMethods } from './referrals.ts';
import { trainingMethods } from './training.ts';

/** What users are offered when their usage runs low. */
export const offerArea = (parts: CloudParts): CloudArea => ({
  methods: [referralMethods(parts), trainingMethods(parts)],
  gates: { tamb_bonfire: true, orvo_bot_usage_banner_redesign: true },
});
