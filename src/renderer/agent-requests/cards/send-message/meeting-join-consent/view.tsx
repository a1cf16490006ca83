export { MeetingConsentEntry as default } from '../../../auto-review/MeetingConsentCard.tsx';
