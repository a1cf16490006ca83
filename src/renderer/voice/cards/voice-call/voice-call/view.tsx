export { VoiceCallCard as default } from '../../../call-record/VoiceCallCard.tsx';
