/** What stands where no rows are: what is the matter, and a button that helps. Its value is a method of the controller. */
const notice = (icon: string, title: string, text: string, help: string, method: string) =>
  `<span class="w-icon w-icon-${icon}"></span><strong>${title}</strong><div>${text}</div>
  <button type="button" class="w-btn w-btn-default-small desk-help" value="${method}">${help}</button>`;

export const nothing = notice('check', 'Nothing to do here', 'The list is empty.', 'New order', 'onAdd');

export const notFound = notice(
  'search',
  'No order matches',
  'The list has others.',
  'Clear the search',
  'onClearSearch',
);

export const notArrived = notice(
  'warning',
  'The orders did not arrive',
  'The server has not answered.',
  'Try again',
  'onRefresh',
);
