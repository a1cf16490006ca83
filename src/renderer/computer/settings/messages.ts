import { defineMessages } from '../../../foundation/messages/defineMessages.ts';

export const text = defineMessages({
  notSaved: "Couldn't save. Try again.",
  notLoaded: "Couldn't load this setting",
  loading: 'Loading…',
  retry: 'Retry',
  cancel: 'Cancel',
  always: 'Always allow',
  ask: 'Ask every time',
  never: 'Never allow',
  atMost: 'Your team’s admin allows at most “{choice}”',

  egressOff:
    "Route network traffic from Orvo Bot's computer through your local desktop computer instead of the cloud.",
  egressForced: 'Your team’s admin has turned this on.',
  egressConnected:
    "Route network traffic from Orvo Bot's computer through your local desktop computer instead of the cloud. {0} routed this session.",
  egressRefused:
    "{0} routed this session. {1, plural, one {# site blocked: it resolves to a private or VPN address that your organization hasn't allowed for local egress.} other {# sites blocked: they resolve to private or VPN addresses that your organization hasn't allowed for local egress.}}",
  egressConnecting: "Connecting to Orvo Bot's computer…",
  egressAsleep: "Orvo Bot's computer is asleep. Routing reconnects when it wakes up.",
  egressWaiting:
    "Enabled, but not routing yet — waiting for Orvo Bot's computer to connect with egress enabled",
  egressNeedsUpdate: "<0>Update Bot's computer</0> to enable local traffic routing",
  egressStandby:
    'Routing through another of your computers. Send a message from this computer to route through it instead.',
});
