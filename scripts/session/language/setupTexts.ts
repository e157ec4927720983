import type { LoginTexts } from './loginTexts';

/** The texts of the wizard that sets up a device, and of the steps of a login. */
export const setupTexts: LoginTexts = {
  'Setup Wizard': {
    German: 'Einrichtung',
    Spanish: 'Asistente de configuración',
    French: 'Assistant de configuration',
  },
  Progress: { German: 'Fortschritt', Spanish: 'Progreso', French: 'Progression' },
  Started: { German: 'Läuft', Spanish: 'En curso', French: 'En cours' },
  Finished: { German: 'Fertig', Spanish: 'Terminado', French: 'Terminé' },
  'Checking your name and password': {
    German: 'Name und Passwort prüfen',
    Spanish: 'Comprobando usuario y contraseña',
    French: 'Vérification du nom et du mot de passe',
  },
  'Receiving the codes and settings of your company': {
    German: 'Codes und Einstellungen Ihrer Firma empfangen',
    Spanish: 'Recibiendo los códigos y ajustes de su empresa',
    French: 'Réception des codes et réglages de votre entreprise',
  },
  'Signing in': { German: 'Anmelden', Spanish: 'Iniciando sesión', French: 'Connexion' },
  'Receiving your jobs': {
    German: 'Ihre Aufträge empfangen',
    Spanish: 'Recibiendo sus trabajos',
    French: 'Réception de vos dossiers',
  },

  'Company Code': { German: 'Firmencode', Spanish: 'Código de empresa', French: "Code de l'entreprise" },
  'Please enter the company code that your office gave you.': {
    German: 'Bitte geben Sie den Firmencode ein, den Sie von Ihrem Büro bekommen haben.',
    Spanish: 'Introduzca el código de empresa que le ha dado su oficina.',
    French: "Veuillez saisir le code de l'entreprise que votre bureau vous a donné.",
  },
  'Without the company code this device cannot be set up.': {
    German: 'Ohne den Firmencode kann dieses Gerät nicht eingerichtet werden.',
    Spanish: 'Sin el código de empresa no se puede configurar este dispositivo.',
    French: "Sans le code de l'entreprise, cet appareil ne peut pas être configuré.",
  },

  'Welcome to Tavu. This wizard will guide you through the setup process.': {
    German: 'Willkommen bei Tavu. Dieser Assistent führt Sie durch die Einrichtung.',
    Spanish: 'Bienvenido a Tavu. Este asistente le guiará durante la configuración.',
    French: 'Bienvenue sur Tavu. Cet assistant vous guide pendant la configuration.',
  },
  "Let's Go": { German: "Los geht's", Spanish: 'Empezar', French: "C'est parti" },
  'To complete this wizard you need the username and password that your System Administrator or Brantlow Support issued to you.':
    {
      German:
        'Dafür brauchen Sie den Nutzernamen und das Passwort, die Sie von Ihrem Systemadministrator oder vom Brantlow-Support bekommen haben.',
      Spanish:
        'Para completarlo necesita el usuario y la contraseña que le ha dado el administrador del sistema o el soporte de Brantlow.',
      French:
        "Il vous faut le nom d'utilisateur et le mot de passe que votre administrateur système ou le support Brantlow vous a remis.",
    },
  'Initial Sync': {
    German: 'Erste Synchronisierung',
    Spanish: 'Primera sincronización',
    French: 'Première synchronisation',
  },
  'The setup wizard will now update your device with the codes and settings from your primary Brantlow System. Please be aware this may take a few minutes to complete and it is preferable to do when using a WIFI connection':
    {
      German:
        'Jetzt holt der Assistent die Codes und Einstellungen aus Ihrem Brantlow-System auf dieses Gerät. Das kann einige Minuten dauern und geht am besten über WLAN.',
      Spanish:
        'El asistente traerá ahora a su dispositivo los códigos y ajustes de su sistema Brantlow principal. Puede tardar unos minutos y es preferible hacerlo con una conexión wifi.',
      French:
        "L'assistant va maintenant charger sur votre appareil les codes et réglages de votre système Brantlow principal. Cela peut prendre quelques minutes, de préférence en Wi-Fi.",
    },
  'Select Start Sync to continue': {
    German: 'Weiter geht es mit „Synchronisieren“.',
    Spanish: 'Pulse «Sincronizar» para continuar.',
    French: 'Appuyez sur « Synchroniser » pour continuer.',
  },
  'Start Sync': { German: 'Synchronisieren', Spanish: 'Sincronizar', French: 'Synchroniser' },
  'Next Login to the system using the Username and Password provided to you by your System Administrator or Brantlow Support Team Member':
    {
      German:
        'Melden Sie sich jetzt mit dem Nutzernamen und dem Passwort an, die Sie von Ihrem Systemadministrator oder vom Brantlow-Support bekommen haben.',
      Spanish:
        'Ahora inicie sesión con el usuario y la contraseña que le ha dado el administrador del sistema o el soporte de Brantlow.',
      French:
        "Connectez-vous maintenant avec le nom d'utilisateur et le mot de passe que votre administrateur système ou le support Brantlow vous a remis.",
    },
  'Setup Completed Successfully': {
    German: 'Einrichtung abgeschlossen',
    Spanish: 'Configuración terminada',
    French: 'Configuration terminée',
  },
  'Congratulations. The Wizard has completed successfully. You are ready to get started!': {
    German: 'Glückwunsch, alles ist eingerichtet. Es kann losgehen!',
    Spanish: 'Enhorabuena, todo está configurado. ¡Ya puede empezar!',
    French: 'Félicitations, tout est configuré. Vous pouvez commencer !',
  },
  'Start using Tavu': { German: 'Mit Tavu arbeiten', Spanish: 'Empezar a usar Tavu', French: 'Commencer avec Tavu' },
  Support: { German: 'Hilfe vom Support', Spanish: 'Soporte', French: 'Assistance' },
  'Support ID': { German: 'Support-ID', Spanish: 'ID de soporte', French: "ID d'assistance" },
  'Please enter the Teamviewer Support ID given to you by Brantlow Support': {
    German: 'Bitte geben Sie die Teamviewer-Support-ID ein, die Sie vom Brantlow-Support bekommen haben.',
    Spanish: 'Introduzca el ID de soporte de Teamviewer que le ha dado el soporte de Brantlow.',
    French: "Veuillez saisir l'ID d'assistance Teamviewer que le support Brantlow vous a donné.",
  },
};
