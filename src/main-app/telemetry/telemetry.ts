import { errorClassOf } from '../../foundation/errors/errorText.ts';
import type { TelemetryValue } from '../../foundation/log/telemetryValues.ts';
import { isKeyOf } from '../../foundation/validate/records.ts';
import { TELEMETRY_EVENT_CATALOG } from '../../contracts/host/telemetry/eventCatalog.ts';
import type { EventFields, EventTable } from '../../contracts/host/telemetry/eventFields.ts';
import { ANALYTICS_EVENT_CATALOG } from '../../contracts/host/telemetry/events/analytics.ts';
import {
  DESKTOP_SESSION_EVENT,
  DESKTOP_SIGNIN_EVENT,
} from '../../contracts/host/telemetry/events/desktop.ts';

export type Level = 'info' | 'warn' | 'error';

type Catalog = typeof TELEMETRY_EVENT_CATALOG;
type Analytics = typeof ANALYTICS_EVENT_CATALOG;
type FieldsOf<Event extends keyof Catalog> = EventFields<Catalog[Event]>;

/** What the rest of the host reports through. Nobody else holds a sender. */
export interface Telemetry {
  record<Event extends keyof Catalog>(event: Event, level: Level, fields: FieldsOf<Event>): void;
  /** Sent without an account, since the sign-in may be what fails. */
  recordSignIn(level: Level, fields: FieldsOf<typeof DESKTOP_SIGNIN_EVENT>): void;
  /** `accessToken` belongs to the session that the record is about, and may be its account's last. */
  recordSession(
    level: Level,
    fields: FieldsOf<typeof DESKTOP_SESSION_EVENT>,
    accessToken: string,
    /** The token is needed no longer: the record is out, or will never be. */
    onSettled?: () => void,
  ): void;
  track<Event extends keyof Analytics>(event: Event, properties: EventFields<Analytics[Event]>): void;
}

export type AdmittedFields = Readonly<Record<string, TelemetryValue>>;

/** `atMs`: when the event happened, in milliseconds since the epoch, if it had to wait for the senders. */
export interface Senders {
  record(event: string, level: Level, fields: AdmittedFields, atMs?: number): void;
  recordSignIn(level: Level, fields: AdmittedFields, atMs?: number): void;
  recordSession(
    level: Level,
    fields: AdmittedFields,
    session: { accessToken: string; onSettled(): void },
    atMs?: number,
  ): void;
  track(event: string, properties: AdmittedFields, atMs?: number): void;
}

interface TelemetryDeps {
  /** Null drops everything, after the same checks. */
  senders: Senders | null;
  /** Called once for each event or field that wasn't let out. For developers: it never gets a value. */
  onRefused?: (what: string) => void;
}

export function createTelemetry({ senders, onRefused = () => {} }: TelemetryDeps): Telemetry {
  const refused = new Set<string>();
  const refuse = (what: string) => {
    if (refused.has(what)) return;
    refused.add(what);
    onRefused(what);
  };

  function admit(catalog: EventTable, event: string, given: object): AdmittedFields | undefined {
    const rules = isKeyOf(catalog, event) ? catalog[event] : undefined;
    if (!rules) {
      refuse(event);
      return undefined;
    }
    const admitted = Object.entries(given).filter(([name, value]) => {
      if (value === undefined) return false;
      const isFit = isKeyOf(rules, name) && rules[name]?.(value) === true;
      if (!isFit) refuse(`${event} ${name}`);
      return isFit;
    });
    return Object.fromEntries(admitted);
  }

  /** All reports are sent through this. It never throws, since its callers have other work to do. */
  function send(
    catalog: EventTable,
    event: string,
    given: object,
    deliver: (to: Senders, fields: AdmittedFields) => void,
  ): void {
    try {
      const fields = admit(catalog, event, given);
      if (fields && senders) deliver(senders, fields);
    } catch (error) {
      refuse(`${event}: ${errorClassOf(error)}`);
    }
  }

  return {
    record: (event, level, given) =>
      send(TELEMETRY_EVENT_CATALOG, event, given, (to, fields) => to.record(event, level, fields)),
    recordSignIn: (level, given) =>
      send(TELEMETRY_EVENT_CATALOG, DESKTOP_SIGNIN_EVENT, given, (to, fields) =>
        to.recordSignIn(level, fields),
      ),
    recordSession(level, given, accessToken, onSettled = () => {}) {
      let isHandedOver = false;
      send(TELEMETRY_EVENT_CATALOG, DESKTOP_SESSION_EVENT, given, (to, fields) => {
        to.recordSession(level, fields, { accessToken, onSettled });
        isHandedOver = true;
      });
      if (!isHandedOver) onSettled();
    },
    track: (event, properties) =>
      send(ANALYTICS_EVENT_CATALOG, event, properties, (to, fields) => to.track(event, fields)),
  };
}
