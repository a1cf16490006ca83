import { KitSelectTrigger } from '../../platform/app-kit/fields/KitSelect.tsx';
import { KitPopover } from '../../platform/app-kit/floating/KitPopover.tsx';
import type { PickerEntry } from './pickerEntries.ts';
import { PickerPanel } from './PickerPanel.tsx';
import './searchablePicker.css';

export interface SearchablePickerProps<Value extends string> {
  label: string;
  value: Value;
  entries: readonly PickerEntry<Value>[];
  onValueChange(value: Value): void;
  disabled: boolean;
  searchPlaceholder: string;
  closeLabel?: string;
  onOpenChange?(isOpen: boolean): void;
  /** For costly metas: only the rows in sight ask for theirs. */
  renderMeta?(entry: PickerEntry<Value>): string | undefined;
  /** The list is long, and only what is in sight is drawn. */
  windowRows?: boolean;
  panelWidth?: number;
}

/** A select for lists that are too long to look through. */
export function SearchablePicker<Value extends string>(props: SearchablePickerProps<Value>) {
  const { label, value, entries, disabled, onOpenChange, panelWidth = 280 } = props;
  const chosen = entries.find((entry) => entry.value === value)?.label;
  return (
    <KitPopover.Root
      onOpenChange={(isOpen, change) => (isOpen && disabled ? change.cancel() : onOpenChange?.(isOpen))}
    >
      <KitPopover.Trigger
        render={
          // Not `disabled`: a save begins as the list closes, and the focus has to come back here.
          <KitSelectTrigger role="combobox" aria-label={label} aria-disabled={disabled}>
            {chosen}
          </KitSelectTrigger>
        }
      />
      <KitPopover.Popup
        aria-label={label}
        placement="bottom-end"
        offset={4}
        surfaceStyle={{ width: panelWidth, padding: 0, overflow: 'hidden' }}
      >
        {(close) => <PickerPanel {...props} onClose={close} />}
      </KitPopover.Popup>
    </KitPopover.Root>
  );
}
