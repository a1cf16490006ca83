import { useEffect, useState } from 'react';
import { lazyModule } from '../lazyModule.tsx';
import type { EditRequest } from './EditMenuPopup.tsx';
import { editSubjectAt } from './editSubject.ts';

const Popup = lazyModule(() => import('./EditMenuPopup.tsx')).component((module) => module.EditMenuPopup);

/** One for each window: answers the right clicks on fields and selected text that no other menu has taken. */
export function EditMenu({ paste }: { paste(): Promise<void> }) {
  const [request, setRequest] = useState<EditRequest | null>(null);
  useEffect(() => {
    const open = (event: MouseEvent) => {
      if (event.defaultPrevented || !(event.target instanceof Element)) return;
      const subject = editSubjectAt(event.target);
      if (subject)
        setRequest({ subject, point: { x: event.clientX, y: event.clientY }, at: event.timeStamp });
    };
    document.addEventListener('contextmenu', open);
    return () => document.removeEventListener('contextmenu', open);
  }, []);
  return request && <Popup key={request.at} {...request} paste={paste} onClosed={() => setRequest(null)} />;
}
