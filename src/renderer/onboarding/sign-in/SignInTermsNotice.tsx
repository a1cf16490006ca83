import type { CSSProperties } from 'react';
import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { Message } from '../../platform/messages/Message.tsx';
import { text } from './messages.ts';

export const SignInTermsNotice = ({ style }: { style?: CSSProperties }) => (
  <p className="tamb-onboarding__terms" style={style}>
    <Message
      id={text.terms}
      components={{
        0: <a href={outsideAddresses.termsOfService} target="_blank" rel="noopener noreferrer" />,
      }}
    />
  </p>
);
