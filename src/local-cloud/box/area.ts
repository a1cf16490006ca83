import type { CloudArea, CloudParts } from '../parts.ts';
import { boxMethods } from './boxMethods.ts';
import { hostCommands } from './hostCommands.ts';

export const boxArea = (parts: CloudParts): CloudArea => ({
  methods: [boxMethods(parts)],
  commands: hostCommands,
  // Nothing pauses the box while a test runs.
  gates: { tamb_client_pause: false, tamb_away_park: false, tamb_present_park: false },
});
