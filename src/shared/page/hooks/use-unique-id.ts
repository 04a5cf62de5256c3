import { useId } from 'react';

/** An id of the view: the same for its whole life, different from every other one's. */
export const useUniqueId = useId;
