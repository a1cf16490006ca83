import type { ReactNode } from 'react';
import type { JsonRow } from './flatten.ts';
import { INDENT_PX } from './rowHeights.ts';
import { type JsonRowCallbacks, JsonRowView } from './JsonRowView.tsx';
import type { JsonSlot } from './slots.ts';

/** Very tall elements lose precision. */
const TALLEST_GAP_PX = 1_000_000;

export interface SlotContext {
  devicePixelRatio: number;
  attachRow(element: HTMLDivElement | null): (() => void) | undefined;
  callbacks: JsonRowCallbacks;
  focusTargetId: string;
}

function Gap({ heightPx }: { heightPx: number }) {
  const count = Math.ceil(heightPx / TALLEST_GAP_PX);
  return (
    <div aria-hidden>
      {Array.from({ length: count }, (_, index) => (
        <div key={index} style={{ height: heightPx / count }} />
      ))}
    </div>
  );
}

export const renderJsonSlots = (slots: readonly JsonSlot[], context: SlotContext): ReactNode[] =>
  slots.map((slot) => {
    switch (slot.kind) {
      case 'gap':
        return <Gap key={`gap:${slot.id}`} heightPx={slot.layoutUnits / context.devicePixelRatio} />;
      case 'children':
        return (
          <div key={`children:${slot.id}`} className="tamb-json-tree__children" role="group">
            {renderJsonSlots(slot.slots, context)}
          </div>
        );
      case 'row':
        return (
          <JsonRowView
            key={slot.row.id}
            ref={context.attachRow}
            row={slot.row}
            isFocusTarget={slot.row.id === context.focusTargetId}
            callbacks={context.callbacks}
          />
        );
    }
  });

/** Rows that are drawn out of sight to be measured, with the indent that they will have. */
export const renderStagedRows = (rows: readonly JsonRow[], callbacks: JsonRowCallbacks): ReactNode[] =>
  rows.map((row) => (
    <div key={row.id} style={{ paddingInlineStart: row.depth * INDENT_PX }}>
      <JsonRowView row={row} isFocusTarget={false} callbacks={callbacks} />
    </div>
  ));
