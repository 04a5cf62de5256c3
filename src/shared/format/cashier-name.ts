export interface CashierName {
  lastName: string;
  firstName?: string | null;
  middleName?: string | null;
}

/** The last name and the initials: "Иванова А. П." */
export function formatCashierName({ lastName, firstName, middleName }: CashierName): string {
  const initials = [firstName, middleName].map((name) => (name ? ` ${name.charAt(0).toUpperCase()}.` : ''));
  return lastName + initials.join('');
}
