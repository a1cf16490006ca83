import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  onePassword: '1Password',
  vault: { text: 'Orvo Bot vault', context: 'where a login is saved' },
  askAt: 'Sign in to {site} for you?',
  ask: 'Use one of your logins?',
  body: 'Your Bot fills it in, and never sees the password.',
  vaultBody: 'Your Bot types it in for you.',
  addsSite: 'This also adds {site} to the login.',
  unknownLogin: 'A saved login',

  checking: 'Checking 1Password…',
  notInOnePassword: 'Couldn’t find this login in 1Password',
  notInVault: 'Couldn’t find this login in Orvo Bot’s vault',
  vaultUnread: 'Couldn’t read the vault',

  approve: { text: 'Approve', context: 'button that lets a Bot use a login' },
  approving: { text: 'Approving', context: 'right now' },
  deny: { text: 'Deny', context: 'button that keeps a login from a Bot' },
  denying: { text: 'Denying', context: 'right now' },
  denyFailed: 'Couldn’t deny this request. Try again.',

  approved: { text: 'Approved', context: 'what became of a request for a login' },
  denied: { text: 'Denied', context: 'what became of a request for a login' },
  failed: 'Couldn’t sign in',
  fillingOnePassword: 'Filling 1Password login for {site}',
  fillingVault: 'Filling Orvo Bot vault login for {site}',

  // 1Password asks the user itself
  accessRequest: '1Password access request',
  review: 'Review in 1Password',
  waiting: 'Waiting for 1Password…',
  chooseThere: 'Choose the exact logins to share in 1Password. Waiting for your decision.',
  notTurnedOn:
    'Access requests aren’t turned on for your 1Password account. Ask your 1Password administrator to turn them on.',
  notOpened: '1Password could not be opened. Open the 1Password app to review the request.',
  notFinished: '1Password couldn’t finish this request. Try again.',
  ended: 'This request already ended in 1Password. Ask Orvo Bot to try again.',
  otherAccount: 'Sign in to the 1Password account you connected to Orvo Bot, then try again',
});
