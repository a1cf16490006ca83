import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { validateHotkeyOrSequence } from './chord.ts';

/** One press, or a sequence of them. */
export type HotkeyBinding = string | readonly string[];

export type HotkeyBindings = Readonly<Record<string, HotkeyBinding>>;

const isBinding = (value: unknown): value is HotkeyBinding =>
  (typeof value === 'string' || (Array.isArray(value) && value.every((step) => typeof step === 'string'))) &&
  validateHotkeyOrSequence(value).valid;

/** What people chose earlier comes from a store, and may be of another version. */
export function sanitizeCustomHotkeys(appHotkeys: HotkeyBindings, customHotkeys: unknown): HotkeyBindings {
  if (typeof customHotkeys !== 'object' || customHotkeys === null) return {};
  const kept: Record<string, HotkeyBinding> = {};
  for (const [id, value] of Object.entries(customHotkeys)) {
    if (!value) continue;
    if (!Object.hasOwn(appHotkeys, id)) console.warn(`Ignoring custom hotkey for unknown app hotkey '${id}'`);
    else if (!isBinding(value)) console.warn(`Ignoring invalid custom hotkey for app hotkey '${id}':`, value);
    else kept[id] = value;
  }
  return kept;
}

interface AppHotkeysOptions {
  onCustomHotkeysChange?: ((customHotkeys: HotkeyBindings) => void) | undefined;
}

/** Shortcuts of a whole app, each by its id, and what people have put in their place. */
export class AppHotkeysStore {
  readonly #bindings = createCell<HotkeyBindings>({});
  #appHotkeys: HotkeyBindings;
  #customHotkeys: HotkeyBindings;
  #options: AppHotkeysOptions;

  constructor(
    appHotkeys: HotkeyBindings,
    { customHotkeys, ...options }: AppHotkeysOptions & { customHotkeys?: unknown } = {},
  ) {
    this.#appHotkeys = appHotkeys;
    this.#customHotkeys = sanitizeCustomHotkeys(appHotkeys, customHotkeys);
    this.#options = options;
    this.#publish();
  }

  get bindings(): CellView<HotkeyBindings> {
    return this.#bindings;
  }

  setAppHotkeys(appHotkeys: HotkeyBindings): void {
    this.#appHotkeys = appHotkeys;
    this.#publish();
  }

  setOptions(options: AppHotkeysOptions): void {
    this.#options = options;
  }

  /** Without a binding, the app's own holds again. */
  setCustomHotkey(id: string, binding: HotkeyBinding | null): void {
    const { [id]: _, ...others } = this.#customHotkeys;
    this.#customHotkeys = sanitizeCustomHotkeys(
      this.#appHotkeys,
      binding === null ? others : { ...others, [id]: binding },
    );
    this.#publish();
    this.#options.onCustomHotkeysChange?.(this.#customHotkeys);
  }

  #publish(): void {
    this.#bindings.set({ ...this.#appHotkeys, ...this.#customHotkeys });
  }
}
