import { defineMessages } from '../../foundation/messages/defineMessages.ts';

export const messages = defineMessages({
  moveTitle: 'Move to Applications?',
  moveMessage: 'Move {appName} to the Applications folder?',
  moveDetail: 'It can only update itself from there.',
  move: 'Move to Applications',
  notNow: 'Not Now',
  moveFailedTitle: 'Couldn’t move the app',
  moveFailedMessage: '{appName} couldn’t be moved to the Applications folder.',
  moveFailedDetail: 'It runs from here as well. To get updates, move it there yourself.',
  ok: 'OK',
  rosettaMessage: 'This copy of {appName} was made for another kind of Mac.',
  rosettaDetail: 'It works, but slowly. Download the one made for your Mac.',
  download: 'Download',
  startFailedMessage: '{appName} couldn’t start.',
  startFailedDetail: 'Nothing was lost. If it happens again, restart your computer.',
  tryAgain: 'Try again',
  quit: 'Quit',
});
