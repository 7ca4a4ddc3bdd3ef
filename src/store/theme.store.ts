import { defineStore } from 'pinia'

export const useThemeStore = defineStore('themeStore', {
  state: () => ({ grey: false }),
  actions: {
    /** Shows the whole app without colours, on days of mourning. */
    changeGrey(grey: boolean) {
      this.grey = grey
      document.documentElement.classList.toggle('grey', grey)
    },
  },
})
