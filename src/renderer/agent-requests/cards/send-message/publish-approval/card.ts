import { declareTranscriptCard } from '../../../../platform/navigation/declareTranscriptCard.ts';

export default declareTranscriptCard({ placeholderHeight: 170, frame: 'message' });
