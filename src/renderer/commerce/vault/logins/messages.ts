import { defineMessages } from '../../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  newLogin: 'New login',
  editLogin: 'Edit login',
  edit: 'Edit',
  website: 'Website',
  websites: 'Websites',
  anotherWebsite: 'Add another website',
  removeWebsite: 'Remove this website',
  username: 'Username',
  password: 'Password',
  passwordSet: 'A password is saved',
  unchanged: { text: 'Unchanged', context: 'in the field of a saved password' },
  showPassword: 'Show password',
  hidePassword: 'Hide password',
  name: { text: 'Name', context: 'of a saved login' },
  removeNamed: 'Remove the login for {name}',
  removeTitle: 'Remove this login?',
  removeDescription: '{botName} can no longer sign in to {name} with it',
  invalidWebsite: 'Enter a website’s address, such as example.com',
  notHttps: "Website isn't https",
  missingPassword: 'Enter the password',
});
