import { Message } from '../../platform/messages/Message.tsx';
import { AppHelpLink, AppNote } from '../workspace-app/notes.tsx';
import { text } from './messages.ts';

/** Beside the rows of a Bot's apps: where to read about them. */
export const AppRowsTip = () => (
  <div className="tamb-app-rows-tip">
    <AppNote icon="info" level="label">
      <Message id={text.tip} components={{ 0: <AppHelpLink page="workspace-apps" /> }} />
    </AppNote>
  </div>
);
