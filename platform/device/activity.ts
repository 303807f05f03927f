/** Which of the app's windows is in front. */
export const getCurrentActivityName = () => 'MainActivity';
