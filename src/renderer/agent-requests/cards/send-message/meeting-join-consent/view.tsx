export { MeetingConsentEntry as default } from '../../../meeting-consent/MeetingConsentCard.tsx';
