import { toast } from 'react-hot-toast';

export { showAlert } from '#ui-kit/index.ts';

/** Closes every toast that is open. */
export const dismissAll = () => toast.dismiss();
