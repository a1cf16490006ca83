import { defineMessages } from '../../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Scan the card',
  typeIn: 'Type it in',
  again: 'Scan again',
  camera: 'Camera',
  aimFront: 'Hold the front of the card inside the frame',
  aimBack: 'Hold the back of the card inside the frame',
  aimOtherForCode: 'Hold the other side inside the frame for the security code',
  aimOtherForBoth: 'Hold the other side for the security code and name',
  reading: 'Hold still while it reads the card',
  dark: "It's hard to see the card. Try more light.",
  flip: 'If the number is on the back, flip the card',
  failedDark: "Couldn't read the card. Try more light.",
  failedCall: "Couldn't read the card. Try again.",
  failedUnreadable: "Couldn't read the card. Scan again, upload a photo, or type it in.",
  failedRefused: "Card scanning isn't turned on for this account",
  cameraOff: 'Camera access is off',
  openSettings: 'Open System Settings',
  noCamera: 'No camera found',
  cameraBusy: 'Another program may be using the camera',
  cameraFailed: "Couldn't start the camera",
});
