import { defineStore } from 'pinia'

export const useThemeStore = defineStore('themeStore', {
  state: () => ({ grey: false }),
  actions: {
    /** Days of mourning: the whole app is shown without colours. */
    changeGrey(grey: boolean) {
      this.grey = grey
      document.documentElement.classList.toggle('grey', grey)
    },
  },
})
