/** The app opened this window with "#number=…&to=…": the attempt's number, and the login page to go to. */
{
  const given = new URLSearchParams(location.hash.slice(1));
  const to = given.get('to') ?? '';
  sessionStorage.setItem('sign-in', given.get('number') ?? ''); // outlives the pages of other servers
  window.opener = null;
  if (/^https?:\/\//i.test(to)) location.replace(to);
}
