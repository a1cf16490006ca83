import { expect, test, vi } from 'vitest';
import { brandedErrorClass, brandLiteralEnum } from '../../foundation/log/telemetryValues.ts';
import { TELEMETRY_EVENT_CATALOG } from '../../contracts/host/telemetry/eventCatalog.ts';
import { ANALYTICS_EVENT_CATALOG } from '../../contracts/host/telemetry/events/analytics.ts';
import { createTelemetry, type Telemetry } from './telemetry.ts';

const sendersThat = (send: () => void) => ({
  record: vi.fn(send),
  recordSignIn: vi.fn(send),
  recordSession: vi.fn(send),
  track: vi.fn(send),
});

/** What gets past the types, as data from a page may. */
const untyped = (telemetry: Telemetry) =>
  telemetry as unknown as {
    record(event: string, level: string, fields: object): void;
    track(event: string, properties: object): void;
  };

test('sends nothing that a person wrote, except searches of the marketplace', () => {
  const senders = sendersThat(() => {});
  const telemetry = untyped(createTelemetry({ senders }));
  const written = 'Zanzibar, ask Ann';
  const filled = (rules: object) => Object.fromEntries(Object.keys(rules).map((name) => [name, written]));

  for (const [event, rules] of Object.entries(TELEMETRY_EVENT_CATALOG))
    telemetry.record(event, 'info', filled(rules));
  for (const [event, rules] of Object.entries(ANALYTICS_EVENT_CATALOG)) telemetry.track(event, filled(rules));

  const sent = [...senders.record.mock.calls, ...senders.track.mock.calls] as unknown[][];
  expect(sent.filter((call) => JSON.stringify(call).includes('Zanzibar'))).toEqual([
    ['tamb.marketplace.search', 'info', { query: written }],
  ]);
});

test('keeps known fields, and reports each unknown one once, without its value', () => {
  const senders = sendersThat(() => {});
  const onRefused = vi.fn();
  const telemetry = createTelemetry({ senders, onRefused });
  const failure = { area: brandLiteralEnum('media'), error_class: brandedErrorClass('Error (ENOENT)') };

  for (let round = 0; round < 2; round++) {
    telemetry.record('tamb.desktop.edge_failed', 'warn', { ...failure, leg: undefined });
    untyped(telemetry).record('tamb.desktop.edge_failed', 'warn', { ...failure, path: '/home/ann' });
    untyped(telemetry).record('tamb.diary', 'info', { page: 1 });
  }

  expect(senders.record.mock.calls).toEqual(Array(4).fill(['tamb.desktop.edge_failed', 'warn', failure]));
  expect(onRefused.mock.calls).toEqual([['tamb.desktop.edge_failed path'], ['tamb.diary']]);
});

test('never passes a failure on to its caller', () => {
  const senders = sendersThat(() => {
    throw new Error('full');
  });
  createTelemetry({ senders }).recordSession('warn', { durable: false }, 'token');
  createTelemetry({ senders: null }).recordSignIn('info', { attempts: 1 } as object);
  expect(senders.recordSession).toHaveBeenCalledWith(
    'warn',
    { durable: false },
    expect.objectContaining({ accessToken: 'token' }),
  );
});
