import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  routines: 'Routines',
  empty: 'Ask in chat to set a routine',
  readFailed: 'Couldn’t load the routines',
  runsAs: '{trigger} · runs as {name}',
  teamRoutine: { text: 'Team', context: 'marks a routine that serves the whole team' },
  makeForTeam: 'Make it a team routine',
  makePersonal: 'Make it a personal routine',
  resumeFailed: "Couldn't resume this routine",
  pauseFailed: "Couldn't pause this routine",
  changeFailed: 'Couldn’t change this routine. Try again.',
});
