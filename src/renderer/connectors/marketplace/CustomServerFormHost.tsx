import { useState } from 'react';
import { CustomConnectorPage } from '../custom-server/CustomConnectorPage.tsx';

interface CustomServerFormHostProps {
  existingServerNames: readonly string[];
  onDone(): void;
  onAdded(name: string): void;
}

/** Adds a server of the user's own. Its buttons stay in sight below. */
export function CustomServerFormHost({ existingServerNames, onDone, onAdded }: CustomServerFormHostProps) {
  const [actionsBar, setActionsBar] = useState<HTMLElement | null>(null);
  return (
    <>
      <div className="tamb-marketplace__scroll">
        <CustomConnectorPage
          existingServerNames={existingServerNames}
          onDone={onDone}
          onCreated={onAdded}
          pinnedActionsHost={actionsBar}
        />
      </div>
      <div className="tamb-marketplace__actions">
        <div ref={setActionsBar} />
      </div>
    </>
  );
}
