/** Translations by English text. */
export type LoginTexts = Readonly<Record<string, { German: string; Spanish: string; French: string } | undefined>>;

/** These texts are part of the app, because the office sends its translations only after a login. */
export const loginTexts: LoginTexts = {
  'Remember details': { German: 'Login speichern', Spanish: 'Recordar detalles', French: 'Retenir détails' },
  'Show password': { German: 'Passwort anzeigen', Spanish: 'Mostrar contraseña', French: 'Afficher le mot de passe' },
  'Export Backup': { German: 'Backup - Export', Spanish: 'Exportar Backup', French: 'Export Backup' },
  'Import Backup': { German: 'Backup - Import', Spanish: 'Importar Backup', French: 'Import Backup' },
  'Sync Backup': { German: 'Backup - Synchronisierung', Spanish: 'Sincronizar Backup', French: 'Synchroniser Backup' },
  'Sync Codes Backup': {
    German: 'Backup - Synchronisierungscodes',
    Spanish: 'Sincronizar códigos - Backup',
    French: 'Synchroniser les codes Backup',
  },
  'Refresh Codes': { German: 'Codes Aktualisieren', Spanish: 'Actualizar códigos', French: 'Rafraichir Codes' },
  Cancel: { German: 'Absagen', Spanish: 'Cancelar', French: 'Annuler' },
  Username: { German: 'Nutzername', Spanish: 'Usuario', French: 'Utilisateur' },
  Password: { German: 'Passwort', Spanish: 'Contraseña', French: 'Mot de passe' },
  Vehicle: { German: 'Fahrzeug', Spanish: 'Vehículo', French: 'Vehicle' },
  'Not sent to the office yet: %1': {
    German: 'Noch nicht ans Büro gesendet: %1',
    Spanish: 'Aún no enviado a la oficina: %1',
    French: 'Pas encore envoyé au bureau : %1',
  },
  Login: { German: 'Anmeldung', Spanish: 'Acceso', French: 'Connexion' },
  'Welcome to Tavu': { German: 'Willkommen bei Tavu', Spanish: 'Bienvenidos a Tavu', French: 'Bienvenue sur Tavu' },
  'A Code sync was started but did not finish. Please login again to refresh the codes.': {
    German:
      'Eine Code-Synchronisierung wurde gestartet, aber nicht abgeschlossen. Bitte loggen sie wieder ein um die Codes zu aktualisieren.',
    Spanish:
      'Se inició una sincronización de código pero no finalizó. Vuelva a iniciar sesión para actualizar los códigos.',
    French:
      "Une synchronisation de code a été lancée mais ne s'est pas terminée. Veuillez vous reconnecter pour actualiser les codes.",
  },
  'Are you sure you want to sync all codes back to Brantlow as a backup? This might take a long time.': {
    German: 'Möchten Sie wirklich alle Codes als Backup mit Brantlow synchronisieren? Dies könnte lange dauern.',
    Spanish:
      '¿Está seguro de que desea sincronizar todos los códigos con Brantlow como copia de seguridad? Esto puede llevar mucho tiempo.',
    French:
      'Voulez-vous vraiment synchroniser tous les codes avec Brantlow en tant que sauvegarde\u00a0? Cela peut prendre beaucoup de temps.',
  },
  'Backup Codes?': {
    German: 'Hintergrundinformation synchronisieren?',
    Spanish: '¿Desea hacer un respaldo de los códigos?',
    French: 'Codes de sauvegarde\u00a0?',
  },
  'Export Complete': {
    German: 'Export abgeschlossen',
    Spanish: 'Exportación completa',
    French: 'Exportation terminée',
  },
  'Export Failed': {
    German: 'Export fehlgeschlagen',
    Spanish: 'Exportación fallida',
    French: "Échec de l'exportation",
  },
  'Sync Failed': {
    German: 'Synchronisierung fehlgeschlagen',
    Spanish: 'Sincronización fallida',
    French: 'Échec de la synchronisation',
  },
  'The sync process has failed. Please try again.': {
    German: 'Der Synchronisierungsvorgang ist fehlgeschlagen. Bitte versuche es erneut.',
    Spanish: 'El proceso de sincronización ha fallado. Inténtalo de nuevo.',
    French: 'Le processus de synchronisation a échoué. Veuillez réessayer.',
  },
  'This sync may take several minutes to complete, as it is preparing your database for the first time. Subsequent logins will be faster':
    {
      German:
        'Diese Synchronisierung kann einige Minuten dauern, da Ihre Datenbank zum ersten Mal vorbereitet wird. Nachfolgende Anmeldungen werden schneller',
      Spanish:
        'Esta sincronización puede tardar varios minutos en completarse, ya que está preparando su base de datos por primera vez. Los inicios de sesión posteriores serán más rápidos',
      French:
        'Cette synchronisation peut prendre plusieurs minutes, car elle prépare votre base de données pour la première fois. Les connexions suivantes seront plus rapides',
    },
  'You must enter a password.': {
    German: 'Sie müssen ein Passwort eingeben.',
    Spanish: 'Debe introducir una contraseña.',
    French: 'Vous devez saisir un mot de passe.',
  },
  'You must enter a username.': {
    German: 'Sie müssen einen Benutzernamen eingeben.',
    Spanish: 'Debe ingresar un nombre de usuario.',
    French: "Vous devez entrer un nom d'utilisateur.",
  },
  'Your backup cannot be exported.': {
    German: 'Hintergrundinformation kann nicht exportiert werden.',
    Spanish: 'Su copia de seguridad no se puede exportar.',
    French: 'Votre sauvegarde ne peut pas être exportée.',
  },
  'Your backup has been exported.': {
    German: 'Hintergrundinformation wurde erfolgreich exportiert',
    Spanish: 'Su copia de seguridad ha sido exportada.',
    French: 'Votre sauvegarde a été exportée.',
  },
};
