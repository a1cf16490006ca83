import { useState } from 'react';
import { CustomConnectorPage } from '../custom-server/CustomConnectorPage.tsx';

interface CustomServerFormHostProps {
  existingServerNames: readonly string[];
  onDone(): void;
  onOpenManage(): void;
}

/** Adds a server of the user's own. Its buttons stay in sight below. */
export function CustomServerFormHost({
  existingServerNames,
  onDone,
  onOpenManage,
}: CustomServerFormHostProps) {
  const [actionsBar, setActionsBar] = useState<HTMLElement | null>(null);
  return (
    <>
      <div className="tamb-marketplace__scroll">
        <CustomConnectorPage
          existingServerNames={existingServerNames}
          onDone={onDone}
          onCreated={() => {
            onDone();
            onOpenManage();
          }}
          pinnedActionsHost={actionsBar}
        />
      </div>
      <div className="tamb-marketplace__actions">
        <div ref={setActionsBar} />
      </div>
    </>
  );
}
