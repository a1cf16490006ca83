import type { CloudArea, CloudParts } from '../parts.ts';
import { boxMethods } from './boxMethods.ts';
import { computerCommands } from './computers.ts';
import { click, handBackCommands, handBackMethods, handoff } from './handoff.ts';
import { hostCommands } from './hostCommands.ts';
import { rebuildMethods } from './rebuildMethods.ts';
import { createRebuilds } from './rebuilds.ts';
import { teachingCommands } from './teaching.ts';

export const boxArea = (parts: CloudParts): CloudArea => {
  const rebuilds = createRebuilds(parts);
  return {
    methods: [boxMethods(parts), rebuildMethods(parts, rebuilds), handBackMethods(parts)],
    commands: { ...hostCommands, ...computerCommands(), ...handBackCommands, ...teachingCommands() },
    scripts: {
      'The Bot’s computer': {
        handoff,
        click,
        async rebuild(turn) {
          await turn.say('My computer is being updated now.');
          rebuilds.start(turn.account, 'update');
        },
      },
    },
    // Turns off the features that would pause the box while a test runs.
    gates: {
      tamb_client_pause: false,
      tamb_away_park: false,
      tamb_present_park: false,
      tamb_scheduled_computer_updates: true,
      orvo_bot_network_debugger: true,
    },
  };
};
