import { expect, test } from 'vitest';
import { createConnectorLookup } from './connectorLookup.ts';

test('a service has the name of its connector, however its identifier is spelled', () => {
  const lookUp = createConnectorLookup([
    { name: 'github', displayName: 'Built in', builtinServerIdentifier: 'code-host-github' },
    { name: 'google-calendar', displayName: 'Google Calendar' },
    { name: 'GoogleCalendar', displayName: 'Another' },
    { name: '日本', displayName: '日本' },
  ]);
  const services = ['google_calendar', 'GOOGLE-CALENDAR', 'github', 'night-market', '語'];
  expect(services.map((service) => lookUp(service).name)).toEqual([
    'Google Calendar',
    'Google Calendar',
    'Github',
    'Night market',
    '語',
  ]);
});
