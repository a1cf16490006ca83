import { createPendingEpochCounter } from '../../../foundation/model/settings/pendingEpochCounter.ts';

/** The box's side. */
export interface HostSettingsPort<Settings extends object> {
  read(): Promise<Settings>;
  /** Answers with the settings after the change, or null when the box is out of reach. */
  write(change: Partial<Settings>): Promise<Settings | null>;
  isReadable(): boolean;
  onReadFailure?(error: unknown): void;
}

/** What the desktop itself remembers, to answer at once and offline. */
export interface LocalCopy<Value> {
  read(): Value | undefined;
  write(value: Value): void;
}

export type HostSettingsWrite<Value> =
  { status: 'unreachable' } | { status: 'persisted'; value: Value | null };

/** What taking in the box's value has changed. */
export type Absorbed = 'none' | 'backfilled' | 'repainted' | 'pushed';

export interface HostSettingsField<Settings extends object, Value> {
  /** The value to show. */
  reconcile(): Promise<Value | null>;
  /** Stores the user's answer in the local copy and the box. */
  apply(value: Value): Promise<HostSettingsWrite<Value>>;
  writeToBox(value: Value): Promise<HostSettingsWrite<Value>>;
  absorbFromBox(): Promise<Absorbed>;
  pushMirrorToUnwrittenBox(): Promise<'none' | 'pushed'>;
  /** For the next account, which has answered nothing yet. */
  abandonInFlight(): void;
  readOrNull(): Promise<Settings | null>;
  resolve(settings: Settings): Value | null;
  boxValue(settings: Settings): Value | null;
}

/** A setting that is at home in the user's box, with a local copy kept in step. */
export function createHostSettingsField<
  Settings extends object,
  Name extends keyof Settings,
  Value extends NonNullable<Settings[Name]> = NonNullable<Settings[Name]>,
>({
  port,
  field,
  mirror,
}: {
  port: HostSettingsPort<Settings>;
  field: Name;
  mirror?: LocalCopy<Value>;
}): HostSettingsField<Settings, Value> {
  const writes = createPendingEpochCounter();
  let session: { isAnswered: boolean; sentToBox?: Value } = { isAnswered: false };

  const localValue = () => mirror?.read() ?? null;
  const boxValue = (settings: Settings) => (settings[field] as Value | undefined) ?? null;
  const resolve = (settings: Settings) => boxValue(settings) ?? localValue();

  const readOrNull = async () => {
    if (!port.isReadable()) return null;
    try {
      return await port.read();
    } catch (error) {
      port.onReadFailure?.(error);
      return null;
    }
  };
  /** Also null when a write has overtaken the read. */
  const readFresh = async () => {
    const snapshot = writes.snapshot();
    const settings = await readOrNull();
    return writes.isStale(snapshot) ? null : settings;
  };

  const writeToBox = async (value: Value): Promise<HostSettingsWrite<Value>> => {
    const answeredIn = session;
    const end = writes.begin();
    try {
      const settings = await port.write({ [field]: value } as unknown as Partial<Settings>);
      if (!settings) return { status: 'unreachable' };
      answeredIn.sentToBox = value;
      return { status: 'persisted', value: boxValue(settings) };
    } finally {
      end();
    }
  };
  const apply = (value: Value) => {
    mirror?.write(value);
    session.isAnswered = true;
    return writeToBox(value);
  };

  /** Whether the box hasn't got the user's answer of this session yet. */
  const isAnswerMissing = (local: Value | null): local is Value =>
    session.isAnswered && local !== null && local !== session.sentToBox;

  const pushMirrorToUnwrittenBox = async () => {
    const local = localValue();
    if (isAnswerMissing(local)) await writeToBox(local);
    if (local === null || session.isAnswered) return 'none';
    await apply(local);
    return 'pushed';
  };

  return {
    async reconcile() {
      if (!mirror) return boxValue(await port.read());
      const settings = await readFresh();
      return settings ? resolve(settings) : localValue();
    },
    apply,
    writeToBox,
    async absorbFromBox() {
      const settings = mirror && (await readFresh());
      if (!settings) return 'none';
      const [box, local] = [boxValue(settings), localValue()];
      if (box === null) return pushMirrorToUnwrittenBox();
      if (box === local) return 'none';
      if (isAnswerMissing(local)) {
        // The user answered while the box was out of reach, so this is newer than what the box holds.
        await writeToBox(local);
        return 'none';
      }
      mirror.write(box);
      return local === null ? 'backfilled' : 'repainted';
    },
    pushMirrorToUnwrittenBox,
    abandonInFlight() {
      writes.reset();
      session = { isAnswered: false };
    },
    readOrNull,
    resolve,
    boxValue,
  };
}
