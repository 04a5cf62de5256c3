export { Portal } from './Portal.tsx';
