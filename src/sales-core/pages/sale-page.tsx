export { ComingPage as SalePage } from './coming-page.tsx';
