export { PhoneCallCard as default } from '../../../phone-call/PhoneCallCard.tsx';
