/** The app opened this window with "#number=…&to=…": the attempt's number, and the login page to go to. */
{
  const given = new URLSearchParams(location.hash.slice(1));
  const to = given.get('to') ?? '';
  sessionStorage.setItem('sign-in', given.get('number') ?? ''); // is still there when the login page leads back
  window.opener = null;
  if (/^https?:\/\//i.test(to)) location.replace(to);
}
