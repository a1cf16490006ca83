import { useId, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { createFloatingLayer, type FloatingLayer } from '../../../platform/overlays/floatingList.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import '../../../platform/ui-kit/floating/floatingSurface.css';
import { MentionOption } from './MentionOption.tsx';
import type { MenuReports } from './menuCoordinator.ts';
import './referenceMenu.css';
import type { ShownMenu, SuggestionMenu } from './suggestionMenu.ts';

const MAX_HEIGHT_PX = 264;

export function ReferenceMenuPopup({ menu, reports }: { menu: SuggestionMenu; reports: MenuReports }) {
  const shown = useStore(menu.shown);
  return shown && <OpenMenu shown={shown} label={menu.source.label()} reports={reports} />;
}

function OpenMenu({ shown, label, reports }: { shown: ShownMenu; label: string; reports: MenuReports }) {
  const { rows, notes, activeIndex, anchorRect } = shown;
  const id = useId();
  const [holder] = useState(() => document.createElement('div'));
  const layer = useRef<FloatingLayer>(null);

  useLayoutEffect(() => {
    const made = createFloatingLayer(holder, { maxHeightPx: MAX_HEIGHT_PX, offset: 8 });
    layer.current = made;
    made.setVisible(true);
    reports.onVisibleChange(true);
    return () => {
      made.destroy();
      reports.onVisibleChange(false);
      reports.onListboxChange(null);
    };
  }, [holder, reports]);
  useLayoutEffect(() => layer.current?.reposition(anchorRect), [anchorRect]);
  useLayoutEffect(
    () => reports.onListboxChange({ id, activeOptionId: `${id}-${activeIndex}`, label }),
    [reports, id, activeIndex, label],
  );

  return createPortal(
    <ul
      id={id}
      className="ui-floating tamb-reference-menu"
      role="listbox"
      tabIndex={-1}
      aria-label={label}
      // The focus stays in the editor.
      onMouseDown={(event) => event.preventDefault()}
    >
      {rows.map((row, index) => (
        <MentionOption
          key={row.key}
          id={`${id}-${index}`}
          {...{ row, index }}
          rowCount={rows.length}
          isActive={index === activeIndex}
          onActivate={() => shown.activate(index)}
          onSelect={() => shown.select(row)}
        />
      ))}
      {notes.map((note) => (
        <li key={note} className="tamb-reference-menu__note" role="presentation">
          {note}
        </li>
      ))}
    </ul>,
    holder,
  );
}
