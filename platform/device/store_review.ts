/** A web app is in no store that could be asked for a review. */
export const StoreReview = {
  isAvailable: async () => false,

  async request(): Promise<void> {
    throw new Error('There is no store to review the app in');
  },
};
