import { ComputerConnectingIcon } from '../status/ComputerConnectingIcon.tsx';

/** `cover` hides what lies below, such as the last picture of a connection that was cut. */
export const VncConnectingOverlay = ({ tone }: { tone: 'cover' | 'plain' }) => (
  <div className="tamb-vnc-connecting" data-tone={tone}>
    <ComputerConnectingIcon isConnecting />
  </div>
);
