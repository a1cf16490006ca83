export { FeedbackRequest as default } from '../../../entry-views/pieces/FeedbackRequest.tsx';
