import type { CloudArea, CloudParts } from '../parts.ts';
import { accessStatusMethods } from './accessStatusMethods.ts';
import { accountMethods } from './accountMethods.ts';
import { bootstrapMethods } from './bootstrap.ts';
import { machineMethods } from './machineMethods.ts';
import { profileMethods } from './profile.ts';
import { settingsMethods } from './settingsMethods.ts';
import { termsMethods } from './termsMethods.ts';

export const accountArea = (parts: CloudParts): CloudArea => ({
  methods: [
    ...accountMethods(parts),
    profileMethods(parts),
    ...machineMethods(parts),
    bootstrapMethods(parts),
    settingsMethods,
    termsMethods(parts),
    accessStatusMethods(parts),
  ],
  gates: {
    tamb_desktop_mount: true,
    tamb_desktop_spotlight: true,
    tamb_onboarding_attribution: true,
    tamb_orvo_main_agent: true,
    tamb_pumpkin_2026: true,
  },
});
