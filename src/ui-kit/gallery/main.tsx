/*
 * Starts the gallery page: the query picks the language, ru by default, and one section; the
 * language is set before the first render.
 */
import { createRoot } from 'react-dom/client';
import { type AppLanguage, updateAppLanguage } from '#shared/texts/texts.ts';
import { Gallery, type SectionName } from './Gallery.tsx';

const query = new URLSearchParams(location.search);
updateAppLanguage((query.get('language') ?? 'ru') as AppLanguage);
const section = query.get('section') as SectionName | null;
createRoot(document.getElementById('root')!).render(<Gallery sections={section ? [section] : undefined} />);
