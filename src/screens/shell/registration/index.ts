export { getRegistrationRegion } from './countries.ts';
export { $email, type RegistrationForm, register } from './model.ts';
export { Registration } from './Registration.tsx';
