export { Segment } from './Segment.tsx';
