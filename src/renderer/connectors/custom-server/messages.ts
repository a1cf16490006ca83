import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  title: 'Add a custom connector',
  subtitle: 'Any MCP server, on the web or as a command on the Bot’s computer.',

  editor: { text: 'Editor', context: 'a choice between a form and JSON' },
  form: { text: 'Form', context: 'fields to fill in, in place of JSON' },
  json: 'JSON',
  jsonLabel: 'MCP server JSON',

  name: 'Name',
  whereItRuns: 'Where it runs',
  remote: 'On the web',
  remoteHint: 'It has an address',
  command: 'As a command',
  commandHint: 'The Bot’s computer starts it',
  url: { text: 'Address', context: 'web address of a server' },
  headers: { text: 'Headers', context: 'of a web request' },
  commandLabel: { text: 'Command', context: 'that starts a server' },
  args: { text: 'Arguments', context: 'of a command' },
  arg: { text: 'Argument', context: 'of a command' },
  env: 'Environment variables',
  key: { text: 'Key', context: 'the name of a header or a variable' },
  value: { text: 'Value', context: 'of a header or a variable' },
  signInApp: 'Sign-in app, if the server asks for one',
  clientId: 'Client ID',
  clientSecret: 'Client secret',

  cancel: 'Cancel',
  save: 'Save',
  add: 'Add plugin',

  empty_name: 'Give it a name.',
  duplicate_name: 'You already have a connector named “{name}”.',
  invalid_json:
    'This can’t be read as an MCP server in JSON. Check its quotes and commas, and that it has a “command” or a “url”.',
  not_an_object: 'Put the server between braces, after its name.',
  no_server: 'There is no server in it yet.',
  many_servers: 'Add one server at a time.',
  noCommand: 'Enter the command that starts it.',
  noUrl: 'Enter its address.',
  client_id_required: 'A client secret needs its client ID.',
  keyMissing: 'A value has no key.',
  malformed: 'This isn’t a web address.',
  not_http: 'The address has to begin with https://.',
  insecure: 'The address has to begin with https://, so that nobody can listen in.',
  storedForOther:
    'These values were stored for another address, and are kept from this one. Enter them anew, or clear them.',
  addFailed: 'Couldn’t add it. Try again.',
  saveFailed: 'Couldn’t save it. Try again.',
});
