import { useEffect, useState } from 'react';
import { useClient } from '../../client/useClient.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';

/** The system's own icon where there is one. */
export function MessagesAppIcon() {
  const { desktop } = useClient();
  const [url, setUrl] = useState<string | null>(null);
  useEffect(() => reportOutcome('messages-app-icon', desktop.getMessagesAppIcon().then(setUrl)), [desktop]);
  return url ? (
    <img src={url} width={20} height={20} alt="" draggable={false} />
  ) : (
    <Icon name="chat-bubble" variant="filled" color="green" aria-hidden />
  );
}
